/*
 * The build settings of the client. Business settings come from the server after sign-in.
 */

/** Development switch: the development endpoint, a debug log, and further menu entries. */
export const debugMode = false;

/** The server API; every address ends with "/". The client is served by the same origin unless told otherwise. */
export const hostedEndpoint = `${location.origin}/`;
export const developmentEndpoint = `${location.origin}/`;

/** Where the business's days begin and end. */
export const businessZone = 'Asia/Kolkata';

/** Outside pages of the product. An entry without an address opens nothing. */
export const links = { facebook: '', youtube: '', website: '' };
