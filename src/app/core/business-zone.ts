/** Where the days of the business begin and end. Client and server count by it, or a day would travel as its neighbour. */
export const businessZone = 'Asia/Kolkata';
