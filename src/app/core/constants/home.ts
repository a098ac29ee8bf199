/** The address where everybody begins, and to which those are sent who may not open another screen. */
export const home = '/dashboards/project';
