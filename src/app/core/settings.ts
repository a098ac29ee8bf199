/*
 * The build settings of the client. Business settings come from the server after sign-in.
 */

/** Development switch: the development endpoint, a debug log, and further menu entries. */
export const debugMode = false;

/** The server API; every address ends with "/". The client is served by the same origin unless told otherwise. */
export const hostedEndpoint = `${location.origin}/`;
export const developmentEndpoint = `${location.origin}/`;

/**
 * New customers register with the first book of this sub-domain, and get an address below this domain. On this machine
 * browsers find every address that ends in "localhost".
 */
export const signUpSubDomain = 'signup';
export const customerDomain = location.host.replace('127.0.0.1', 'localhost');

/** Outside pages of the product. An entry without an address opens nothing. */
export const links = { facebook: '', youtube: '', website: '', documentViewer: '' };
