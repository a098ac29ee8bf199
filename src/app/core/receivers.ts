/** Whether a letter can be sent to this text: one address, and nothing that a mail program would read as another. */
export const isEmailAddress = (text: string): boolean => /^[^\s@<>,;]+@[^\s@<>,;]+\.[^\s@<>,;]+$/.test(text);

/** Whether a message can be sent to this text: 6 to 15 digits, as people group them. */
export const isPhoneNumber = (text: string): boolean =>
  /^\+?[\d ()/.-]+$/.test(text) && /^\d{6,15}$/.test(text.replace(/\D/g, ''));
