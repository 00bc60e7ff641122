import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { call } from '#client/core/request/call.ts'
import { secondFactor } from '#domain/account/api.ts'

const keys = { status: ['mfa', 'status'], remaining: ['mfa', 'backup-codes', 'remaining'] }

export const useMfaStatus = () =>
  useQuery({ queryKey: keys.status, queryFn: ({ signal }) => call(secondFactor.status, { signal }) })

export const useMfaBackupCodesRemaining = () =>
  useQuery({ queryKey: keys.remaining, queryFn: ({ signal }) => call(secondFactor.remaining, { signal }) })

export const useMfaSetup = () => useMutation({ mutationFn: () => call(secondFactor.setup) })

function useProtectionChange<Answer>(change: (code: string) => Promise<Answer>) {
  const client = useQueryClient()
  return useMutation({
    mutationFn: change,
    onSuccess: () => {
      for (const queryKey of Object.values(keys)) void client.invalidateQueries({ queryKey })
    },
  })
}

export const useMfaVerifySetup = () => useProtectionChange((code) => call(secondFactor.verifySetup, { body: { code } }))
export const useMfaDisable = () => useProtectionChange((code) => call(secondFactor.disable, { body: { code } }))
