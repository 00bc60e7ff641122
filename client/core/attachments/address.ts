import { isFileBucket, storageApi } from '#domain/files.ts'
import { call } from '../request/call.ts'
import { apiBaseUrl } from '../settings.ts'

/** The path of a file that was uploaded to the service; undefined for any other address. */
function uploadPath(address: string): string | undefined {
  const here = globalThis.location?.origin ?? apiBaseUrl
  if (!URL.canParse(address, here)) return undefined
  const { origin, pathname } = new URL(address, here)
  return origin === here || origin === new URL(apiBaseUrl, here).origin ? pathname : undefined
}

/** Such a file opens only for who may see it, through an address that the service makes out for a few minutes. */
export function isProtectedAttachmentUrl(address: string): boolean {
  const [, bucket] = /^\/uploads\/([^/]+)(?:\/|$)/.exec(uploadPath(address) ?? '') ?? []
  return isFileBucket(bucket)
}

export const isAvatarUploadUrl = (address: string): boolean =>
  uploadPath(address)?.startsWith('/uploads/avatars/') ?? false

export async function resolveAttachmentUrl(address: string): Promise<string> {
  if (!isProtectedAttachmentUrl(address)) {
    if (isAvatarUploadUrl(address)) return address
    throw new Error('附件地址无效')
  }
  const { url } = (await call(storageApi.open, { body: { url: address } })) ?? {}
  if (typeof url !== 'string' || url === '') throw new Error('附件访问地址无效')
  return url
}

/** By its name: what stands at an address is known only once it is opened. */
export const isPicture = (address: string): boolean => /\.(jpe?g|png|webp)$/i.test(address.split('?')[0] ?? '')
