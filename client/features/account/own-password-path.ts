/** Where somebody goes on who has signed in with a password that an operator typed. */
export const ownPasswordPath = (token: string): string => `/reset-password?token=${token}&with-code`
