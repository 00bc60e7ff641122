import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { storeWorkspaceId } from '../company/current-id.ts'
import type { Photo } from '../platform/bridges.ts'
import { drawPictures } from '../testing/pictures.ts'
import { json, serve } from '../testing/service.ts'
import { useFileUpload } from './use-file-upload.ts'

/**
 * Has no name, type or size, so these come from the sent file unless a test adds them to the
 * answer.
 */
const stored = { url: '/uploads/default/1.png', fileId: '1', sha256: 'x' }
const preferences = { get: async () => null, set: async () => {}, remove: async () => {} }

function uploads(answer: object = {}) {
  const sent = serve({ 'POST /api/storage/upload': () => json({ ...stored, ...answer }) })
  const told = { onSuccess: vi.fn(), onError: vi.fn() }
  const { result } = renderHook(() => useFileUpload(told))
  // Reads `result.current` at the call, so that a second run meets the hook as last rendered;
  // `act` lets its state settle.
  return { sent, told, run: <T,>(work: (hook: typeof result.current) => Promise<T>) => act(() => work(result.current)) }
}

beforeEach(() => storeWorkspaceId('w'))
// The bridges are globals and would otherwise reach into the next test.
afterEach(() => {
  window.zelmoraPhone = undefined
  window.zelmoraDesktop = undefined
})

it.each<[Photo]>([
  [{ base64String: btoa('as the camera made it'), format: 'heic' }],
  [{ base64String: btoa('as the camera made it') }],
])('uploads the photo %o, made small', async (photo) => {
  drawPictures()
  const takePhoto = vi.fn(async () => photo)
  window.zelmoraPhone = { platform: 'ios', preferences, takePhoto }
  const { sent, told, run } = uploads()
  const file = await run((hook) => hook.pickFromGallery())
  expect(takePhoto).toHaveBeenCalledWith({ source: 'photos', quality: 90, allowEditing: false })
  // Without a bucket the form holds the file alone.
  const form = sent[0]?.body as FormData
  expect([...form.keys()]).toEqual(['file'])
  // The camera's text has 21 bytes, so a size of 3 shows that the redrawn picture was sent, under
  // a jpg name even for heic.
  expect(file).toEqual({
    ...stored,
    name: expect.stringMatching(/^photo-\d+\.jpg$/),
    mimeType: 'image/jpeg',
    sizeBytes: 3,
  })
  expect(told.onSuccess).toHaveBeenCalledWith(file)
})

it('takes type and size as the service names them', async () => {
  // The file has 3 bytes and the service says 7: its word wins, also under the older names.
  const { run } = uploads({ mime_type: 'application/pdf', size_bytes: 7 })
  const file = await run((hook) => hook.pickFileWeb(new File(['abc'], '合同.pdf')))
  expect(file).toMatchObject({ name: '合同.pdf', mimeType: 'application/pdf', sizeBytes: 7 })
})

it('answers nothing when the picker is closed, and tells a shell’s failure as an error', async () => {
  const invoke = vi.fn()
  window.zelmoraDesktop = { invoke }
  const { told, run } = uploads()
  // In this order: the picker closed, a cancellation thrown as text, a true failure.
  invoke.mockResolvedValueOnce(null).mockRejectedValueOnce('User cancelled').mockRejectedValueOnce('disk on fire')
  expect(await run((hook) => hook.pickFileDesktop())).toBeUndefined()
  expect(await run((hook) => hook.pickFileDesktop())).toBeUndefined()
  expect(told.onError).not.toHaveBeenCalled()
  // The caller gets the thrown text itself, while `onError` gets an `Error` made in its place.
  await run((hook) => expect(hook.pickFileDesktop()).rejects.toBe('disk on fire'))
  expect(told.onError.mock.calls).toEqual([[new Error('Upload failed')]])
})
