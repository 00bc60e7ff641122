import { useState } from 'react'
import { expectFarewell } from '#client/core/auth/session.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { apiFetch } from '#client/core/request/api-fetch.ts'
import { call } from '#client/core/request/call.ts'
import { momentText } from '#client/ui/moment.tsx'
import { profileApi } from '#domain/account/api.ts'

/** The books of years may be in it, so it is given time. */
const patience = 600_000

/** Told before somebody takes the file for a backup of everything. */
export const exportLacksFiles = '导出文件不含合同、票据和附件等文件原件，需要时请先另行下载。'

/** Saves everything that the service holds for this user. An answer that is cut short or isn't JSON is a failure. */
export async function downloadAccountDataExport(indentation?: number): Promise<void> {
  const response = await apiFetch(profileApi.dataExport.path, { timeoutMs: patience, isWorkspaceOptional: true })
  const text = await response.text()
  const data: unknown = JSON.parse(text)
  const content = indentation ? JSON.stringify(data, null, indentation) : text
  downloadBlob(
    new Blob([content], { type: 'application/json' }),
    `zelm-data-export-${momentText(new Date(), 'day')}.json`,
  )
}

export function useAccountErasure() {
  const [deleting, setDeleting] = useState(false)
  const deleteAccount = async (password?: string): Promise<'erased' | 'anonymized'> => {
    setDeleting(true)
    expectFarewell(true)
    try {
      const { status } = await call(profileApi.erase, { body: password ? { password } : {} })
      return status
    } catch (error) {
      setDeleting(false)
      expectFarewell(false)
      throw error
    }
  }
  return { deleteAccount, deleting }
}

export const erasureMessage = (status: 'erased' | 'anonymized'): string =>
  status === 'erased' ? '账号已注销，所有数据已删除。' : '账号已注销，身份信息已清除；会计记录按法定保存期限继续保留。'
