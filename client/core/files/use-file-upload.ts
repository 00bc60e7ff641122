/*
 * Gives a component the ways to pick a file and runs them through one `upload`, which counts the
 * work under way, stores the file and tells the outcome. The ways differ in where the file comes
 * from and in who hears of a failure: `reportError` for the camera and gallery, the caller's
 * `onError` for the desktop and the web.
 */
import { useState } from 'react'
import { isUserCancellation } from '#domain/failures.ts'
import type { StoredFile } from '#domain/files.ts'
import { reportError } from '../errors/report.ts'
import type { PhotoSource } from '../platform/camera.ts'
import { detectPlatform } from '../platform/platform.ts'
import { fileFromDesktop, photoFrom, uploadFile } from './upload.ts'

interface FileUploadOptions {
  onSuccess?: (file: StoredFile) => void
  /** Failures of the camera are told already. */
  onError?: (error: Error) => void
  /** Another company than the one at hand. */
  workspaceId?: string
}

/** Uploads a file, however people pick it where they are. What was called off answers nothing. */
export function useFileUpload({ onSuccess, onError, workspaceId }: FileUploadOptions = {}) {
  // A count, since uploads may overlap: with two begun it goes 0, 1, 2, and the first to end
  // leaves 1, still uploading.
  const [underWay, setUnderWay] = useState(0)

  async function upload(
    pick: () => File | undefined | Promise<File | undefined>,
    tell: (error: unknown) => void,
  ): Promise<StoredFile | undefined> {
    // Counts from the latest state, not from that of the render which made this function. It
    // includes the time in the picker.
    setUnderWay((count) => count + 1)
    try {
      const picked = await pick()
      // The count still goes down, in `finally`.
      if (!picked) return undefined
      const stored = await uploadFile(picked, workspaceId)
      onSuccess?.(stored)
      return stored
    } catch (error) {
      // A cancellation may also come as an error; it answers like a closed picker and nobody is
      // told.
      if (isUserCancellation(error)) return undefined
      tell(error)
      // Whoever awaits the pick must handle the rejection too, even when `onError` has been told.
      throw error
    } finally {
      setUnderWay((count) => count - 1)
    }
  }
  // Shells may reject with plain text, so `onError` gets a general `Error` for whatever isn't one.
  const tellCaller = (error: unknown) => onError?.(error instanceof Error ? error : new Error('Upload failed'))
  const fromCamera = (source: PhotoSource) => () =>
    upload(
      () => photoFrom(source),
      (error) => reportError(error, { action: '上传文件' }),
    )
  const { isPhoneShell, filePicker, documentPicker } = detectPlatform()
  return {
    isUploading: underWay > 0,
    isNative: isPhoneShell,
    isDesktop: filePicker === 'desktop',
    filePicker,
    documentPicker,
    pickFromCamera: fromCamera('camera'),
    pickFromGallery: fromCamera('photos'),
    pickFileDesktop: () => upload(fileFromDesktop, tellCaller),
    pickFileWeb: (file: File) => upload(() => file, tellCaller),
  }
}
