import { z } from 'zod'
import { endpoint, file, reply, upload } from './endpoint.ts'

/** What a file is for; the first part of its address after `/uploads/`. */
const FileBuckets = ['documents', 'attachments', 'invoices', 'default'] as const
export type FileBucket = (typeof FileBuckets)[number]
export const isFileBucket = (name: unknown): name is FileBucket => FileBuckets.some((bucket) => bucket === name)

export const MEGABYTE = 1024 * 1024
/** The limit of imports, and of all other uploads until operators set another one. */
export const LARGEST_FILE = 50 * MEGABYTE
/** What operators may set for uploads. */
export const UPLOAD_LIMIT_RANGE = { min: MEGABYTE, max: 500 * MEGABYTE } as const
/** Of a picture that is drawn anew or read by a model. */
export const LARGEST_PICTURE = 10 * MEGABYTE

export const fileTooLarge = (limit: number): string =>
  `文件不能超过 ${Math.round(limit / MEGABYTE)}MB，请压缩或拆分后重试`

/** "1024 KB", "1.5 MB"; nothing for a size that isn't known. */
export function formatFileSize(bytes: number | null | undefined): string {
  if (!bytes || bytes < 0) return ''
  return bytes < MEGABYTE ? `${Math.round(bytes / 1024)} KB` : `${(bytes / MEGABYTE).toFixed(1)} MB`
}

/** Larger files may take longer. */
export const uploadTime = (usual: number, limit: number): number => usual * Math.max(1, limit / LARGEST_FILE)

export interface StoredFile {
  /** What records keep. It opens nothing by itself: see `open`. */
  url: string
  fileId: string
  sha256: string
  name: string
  mimeType: string
  sizeBytes: number
}

export const storageApi = {
  /** A form with the part `file`, and `bucket` where it isn't the default one. */
  upload: endpoint('POST /api/storage/upload', 'member', {
    act: ['upload', 'file'],
    body: upload,
    hasSetLimit: true,
    reply: reply<StoredFile>(),
  }),
  /** Trades the address of a file for one that opens it, for five minutes. */
  open: endpoint('POST /api/storage/access-url', 'member', {
    act: ['view', 'file'],
    body: z.object({ url: z.string('附件地址无效').min(1, '附件地址无效').max(2000, '附件地址无效') }),
    reply: reply<{ url: string }>(),
  }),
  /** For good. Refused while a record needs it. */
  remove: endpoint('DELETE /api/storage/file', ['storage:delete', 'contracts:edit'], {
    act: ['delete', 'file'],
    query: z.object({ bucket: z.enum(FileBuckets, '附件地址无效'), filename: z.string().min(1).max(200) }),
    reply: reply<{ success: true }>(),
  }),
  read: endpoint('GET /uploads/:bucket/:name', 'anyone', {
    query: z.object({
      workspace: z.string().default(''),
      until: z.string().default(''),
      signature: z.string().default(''),
    }),
    reply: file(),
  }),
}
