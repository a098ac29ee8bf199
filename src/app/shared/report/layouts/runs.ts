/** Where something happened. The columns show only where a report tells of several companies or locations. */
export const place = ['Company@ShowCompany', 'Location@ShowLocation'] as const;

/** The same for rows that call company and location by their longer names. */
export const namedPlace = ['CompanyName@ShowCompany', 'LocationName@ShowLocation'] as const;
