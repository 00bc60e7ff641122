import { useState } from 'react'
import { apiFetch } from '#client/core/request/api-fetch.ts'
import { call } from '#client/core/request/call.ts'
import { profile } from '#domain/account/api.ts'

/** In the Swedish way, which is the way of the standard. */
const localDay = (): string => new Date().toLocaleDateString('sv-SE')

/** The books of years may be in it, so it is given time. */
const patience = 600_000

/** Saves everything that the service holds for this user. An answer that is cut short or isn't JSON is a failure. */
export async function downloadAccountDataExport(indentation?: number): Promise<void> {
  const response = await apiFetch(profile.dataExport.path, { timeoutMs: patience, isWorkspaceOptional: true })
  const text = await response.text()
  const data: unknown = JSON.parse(text)
  const content = indentation ? JSON.stringify(data, null, indentation) : text
  const address = URL.createObjectURL(new Blob([content], { type: 'application/json' }))
  const link = document.createElement('a')
  link.href = address
  link.download = `zelm-data-export-${localDay()}.json`
  link.click()
  URL.revokeObjectURL(address)
}

export function useAccountErasure() {
  const [deleting, setDeleting] = useState(false)
  const deleteAccount = async (password?: string): Promise<'erased' | 'anonymized'> => {
    setDeleting(true)
    try {
      const { status } = await call(profile.erase, { body: password ? { password } : {} })
      return status
    } catch (error) {
      setDeleting(false)
      throw error
    }
  }
  return { deleteAccount, deleting }
}

export const erasureMessage = (status: 'erased' | 'anonymized'): string =>
  status === 'erased' ? '账号已注销，所有数据已删除。' : '账号已注销，身份信息已清除；会计记录按法定保存期限继续保留。'
