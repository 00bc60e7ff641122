/*
 * Turns what a person picked into a `File` and sends it to the service. The camera and the desktop
 * shell both deliver base64, which `bytesOf` decodes; `uploadFile` takes the result, or a file
 * from the web, prepares it, measures it and posts it as a form. What the service leaves out of
 * its answer is filled in from the file that was sent.
 */
import { type FileBucket, fileTooLarge, LARGEST_FILE, type StoredFile, storageApi, uploadTime } from '#domain/files.ts'
import { authStore } from '../auth/session.ts'
import { type PhotoSource, takePhoto } from '../platform/camera.ts'
import { notPossible } from '../request/api-error.ts'
import { call } from '../request/call.ts'
import { readyToSend, smallPhoto } from './small-photo.ts'

/** Older services write some names in another way, or leave them out. */
type Answer = Partial<StoredFile> & { url: string; mime_type?: string; size_bytes?: number }

/** Stores a file, for the company at hand unless another is named. Large ones may take their time. */
export async function uploadFile(
  picked: File,
  workspaceId?: string,
  bucket?: FileBucket,
  onProgress?: (share: number) => void,
): Promise<StoredFile> {
  // Comes before the measuring, so that the limit applies to what is really sent, not to what was
  // picked.
  const file = await readyToSend(picked)
  // A limit of 0 counts as a limit; only a missing one falls back. A file of exactly the limit
  // passes.
  const limit = authStore.getState().user?.max_upload_size_bytes ?? LARGEST_FILE
  if (file.size > limit) throw notPossible(fileTooLarge(limit))
  const body = new FormData()
  body.set('file', file)
  if (bucket) body.set('bucket', bucket)
  const answer: Answer = await call(storageApi.upload, {
    body,
    timeoutMs: uploadTime(180_000, limit),
    onProgress,
    ...(workspaceId && { headers: { 'x-workspace-id': workspaceId } }),
  })
  // Name, type and size fall back on the prepared file, which may differ from the picked one.
  return {
    url: answer.url,
    fileId: answer.fileId ?? '',
    sha256: answer.sha256 ?? '',
    name: file.name,
    mimeType: answer.mimeType ?? answer.mime_type ?? file.type,
    sizeBytes: answer.sizeBytes ?? answer.size_bytes ?? file.size,
  }
}

/**
 * `atob` gives one character for each byte, with a code from 0 to 255: "YWJj" becomes "abc", then
 * 97, 98, 99. It throws on text that isn't base64.
 */
export const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (char) => char.charCodeAt(0))

export async function photoFrom(source: PhotoSource): Promise<File> {
  const { base64String, format } = await takePhoto(source)
  if (!base64String) throw new Error('No image data')
  // An empty format counts as none. The ending is then jpg but the type image/jpeg, as that is the
  // registered name.
  const name = `photo-${Date.now()}.${format || 'jpg'}`
  return smallPhoto(new File([bytesOf(base64String)], name, { type: `image/${format || 'jpeg'}` }))
}

/** From the desktop application's own picker; nothing when the person closes it. */
export async function fileFromDesktop(): Promise<File | undefined> {
  // Loaded on first use, so that other platforms needn't fetch the shell's commands.
  const { pickLocalFile } = await import('../native/local-executor.ts')
  const picked = await pickLocalFile()
  return picked ? new File([bytesOf(picked.base64)], picked.name, { type: picked.mimeType }) : undefined
}
