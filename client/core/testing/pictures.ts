import { vi } from 'vitest'

/** jsdom draws nothing: every picture can be opened, and becomes these three bytes. */
export function drawPictures(): void {
  vi.stubGlobal('createImageBitmap', async () => ({ width: 4000, height: 3000, close: () => undefined }))
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((done) => done(new Blob(['abc'])))
}
