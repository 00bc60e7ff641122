/*
 * Gets one photo as base64 text with its format, from the phone shell where that offers a camera
 * and otherwise through a file input of the browser. Both ways give the same shape, so a caller
 * needn't know which one ran.
 */
import { type PhoneBridge, type Photo, phoneBridge } from './bridges.ts'

export type PhotoSource = Parameters<NonNullable<PhoneBridge['takePhoto']>>[0]['source']

/** Rejects when the person gives up, as every picker does. */
export const takePhoto = (source: PhotoSource): Promise<Photo> =>
  phoneBridge()?.takePhoto?.({ source, quality: 90, allowEditing: false }) ?? pickPhoto(source)

/** Where no shell offers its camera, the browser's own picker does the same. */
const pickPhoto = (source: PhotoSource): Promise<Photo> =>
  new Promise((done, failed) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = 'image/*'
    if (source === 'camera') input.setAttribute('capture', 'environment')
    input.addEventListener('cancel', () => failed(new DOMException('cancelled', 'AbortError')))
    input.addEventListener('change', () => {
      const [picked] = input.files ?? []
      const reader = new FileReader()
      reader.addEventListener('error', () => failed(reader.error))
      reader.addEventListener('load', () => {
        // A data URL such as `data:image/png;base64,AAAA` is cut at its comma: `AAAA` becomes the
        // text, and the file's type `image/png` gives the format `png`.
        const [, base64String = ''] = String(reader.result).split(',')
        done({ base64String, format: picked?.type.replace('image/', '') ?? '' })
      })
      if (picked) reader.readAsDataURL(picked)
    })
    input.click()
  })
