import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { secondFactor } from '#domain/account/api.ts'

const families = { status: 'mfa', remaining: 'mfa-backup-codes' }
const refreshes = [...Object.values(families), 'security-events']

export const useMfaStatus = () => useRead(families.status, secondFactor.status)
export const useMfaBackupCodesRemaining = () => useRead(families.remaining, secondFactor.remaining)

export const useMfaSetup = () => useWrite(secondFactor.setup, { action: '绑定两步验证' })
export const useMfaVerifySetup = () =>
  useWrite(secondFactor.verifySetup, { action: '启用两步验证', done: 'MFA 已启用', refreshes })
export const useMfaDisable = () =>
  useWrite(secondFactor.disable, { action: '关闭两步验证', done: 'MFA 已关闭', refreshes })
