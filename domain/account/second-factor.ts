export const TOTP_LENGTH = 6
const recoveryLength = 32

/** What a person may type or paste as a second factor: an app's code, or a recovery code in groups. */
export const cleanSecondFactor = (typed: string): string =>
  typed
    .normalize('NFKC')
    .replace(/[^\da-f-]/gi, '')
    .toLowerCase()
    .slice(0, 39)

const bare = (code: string): string => code.replaceAll('-', '')

export const isSecondFactor = (code: string): boolean => [TOTP_LENGTH, recoveryLength].includes(bare(code).length)

export const isRecoveryCode = (code: string): boolean => bare(code).length === recoveryLength

export const cleanDigits = (typed: string, length = TOTP_LENGTH): string =>
  typed.normalize('NFKC').replace(/\D/g, '').slice(0, length)
