/**
 * A key for something that is entered, sent along with every try to save it. Should the reply get lost, the server knows
 * the next try by it and stores nothing twice. (`crypto.randomUUID` is missing on pages without a certificate.)
 */
export const saveKey = (): string =>
  Array.from(crypto.getRandomValues(new Uint32Array(4)), (part) => part.toString(36)).join('-');
