/** The terms of service and privacy policy that a user must have accepted. */
export const CURRENT_TERMS_VERSION = '2026-05-15'
