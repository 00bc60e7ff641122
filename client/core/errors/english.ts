/*
 * Turns a failure into an English sentence by looking up its codes in a fixed table. The message
 * that came with the failure is not shown: whatever the table does not know gets the fallback,
 * which the caller words for its own page.
 */
import { failureFrom } from '#domain/failures.ts'

/** By what the service or the client itself says no with. */
const sentences: Readonly<Record<string, string>> = {
  INVALID_CREDENTIALS: 'The email or password is not correct.',
  ACCOUNT_BANNED: 'This account has been suspended. Please contact support.',
  TOO_MANY_ATTEMPTS: 'Too many attempts. Please wait a while and try again.',
  TOO_MANY_REQUESTS: 'Too much is under way at once. Please wait until it has finished and try again.',
  MFA_EXPIRED: 'This sign-in has timed out. Reload the page and sign in again.',
  INVALID_CODE: 'The code is not correct or has expired.',
  REGISTRATION_CLOSED: 'New accounts cannot be created at the moment. Please contact support.',
  EMAIL_TAKEN: 'This email already has an account. Sign in instead.',
  VALIDATION_ERROR: 'Some of these details are not valid. Please check them and try again.',
  SESSION_EXPIRED: 'Your session has ended. Please sign in again.',
  UNAUTHORIZED: 'Your session has ended. Please sign in again.',
  WORKSPACE_MISSING: 'Sign in and choose a company workspace first.',
  PERMISSION_NOT_GRANTED: 'Your role in this company does not allow this. Ask its administrator.',
  SITE_JURISDICTION_MISMATCH: 'This company is not in the United States. Choose a US company workspace.',
  ADDRESS_NOT_ALLOWED: 'This company does not allow access from your network. Ask its administrator.',
  CHANGED_MEANWHILE: 'A colleague has changed this meanwhile. Look at the newest answers, then save again.',
  US_TAX_PROFILE_REQUIRED: 'Save your answers first: choose "Assess obligations".',
  US_COMPANY_TYPE_NOT_SUPPORTED: 'This is only for an LLC in Wyoming with one foreign owner.',
  AI_LIMIT_REACHED: 'You have asked the AI as often as is allowed for now. Please try again later.',
  AI_UNAVAILABLE: 'The AI service is not available at the moment. Please try again later.',
}

/** For pages whose readers know no Chinese, the language in which the service refuses. */
export function inEnglish(failure: unknown, fallback: string): string {
  // Either code may be missing; a failure with neither ends at the fallback.
  const { code = '', reasonCode = '' } = failureFrom(failure)
  // The reason goes first, since it says more than the code: a refusal with code REFUSED and
  // reason PERMISSION_NOT_GRANTED gets the sentence about the role. A reason that is not in the
  // table still leaves the code its turn.
  return sentences[reasonCode] ?? sentences[code] ?? fallback
}
