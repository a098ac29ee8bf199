/** Stands beside the accounts of mail servers and gateways, which are only kept. */
export const outboxHint = 'This server sends nothing itself: letters and messages lie in its folder "outbox".';
