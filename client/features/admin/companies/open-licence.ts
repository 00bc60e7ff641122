import { openWindow, showFile } from '#client/core/attachments/open-window.ts'
import { call } from '#client/core/request/call.ts'
import { verificationQueueApi } from '#domain/admin/companies/verifications.ts'

/** Its address opens for five minutes only, so it is asked for anew each time. */
async function fetchLicenceAccessUrl(id: string): Promise<string> {
  const { url } = await call(verificationQueueApi.licence, { params: { id } })
  if (!url) throw new Error('the service named no address')
  return url
}

export const openLicence = (id: string): Promise<void> =>
  showFile(() => fetchLicenceAccessUrl(id), openWindow(), '查看营业执照')
