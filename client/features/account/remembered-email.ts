import { readStored, removeStored, writeStored } from '#client/core/storage.ts'

const key = 'remembered_email'

export const rememberedEmail = (): string => readStored(key) ?? ''
export const rememberEmail = (email: string): boolean => writeStored(key, email)
export const forgetEmail = (): void => removeStored(key)
