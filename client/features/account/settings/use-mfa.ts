import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { secondFactorApi } from '#domain/account/api.ts'

const families = { status: 'mfa', remaining: 'mfa-backup-codes' }
const refreshes = [...Object.values(families), 'security-events']

export const useMfaStatus = () => useRead(families.status, secondFactorApi.status)
export const useMfaBackupCodesRemaining = () => useRead(families.remaining, secondFactorApi.remaining)

export const useMfaSetup = () => useWrite(secondFactorApi.setup, { action: '绑定两步验证' })
export const useMfaVerifySetup = (tellFailure: (error: unknown) => boolean) =>
  useWrite(secondFactorApi.verifySetup, { action: '启用两步验证', done: 'MFA 已启用', refreshes, tellFailure })
export const useMfaDisable = () =>
  useWrite(secondFactorApi.disable, { action: '关闭两步验证', done: 'MFA 已关闭', refreshes })
