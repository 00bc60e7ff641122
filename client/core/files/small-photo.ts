import { hasCoarsePointer } from '#client/ui/use-layout-class.ts'
import { notPossible } from '../request/api-error.ts'

/** Enough to read a receipt by, and sent within seconds on the road. */
const longestSide = 2400
const quality = 0.85

const made = new WeakSet<File>()

/** A camera's picture is large, tells where it was taken, and may open on no other device. */
export async function smallPhoto(photo: File): Promise<File> {
  if (made.has(photo)) return photo
  const picture = await createImageBitmap(photo).catch(() => {
    throw notPossible('无法打开这张图片，请改用 JPG 或 PNG 格式')
  })
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.width * scale)
  canvas.height = Math.round(picture.height * scale)
  const sheet = canvas.getContext('2d')
  if (sheet) {
    // What was transparent would turn black.
    sheet.fillStyle = 'white'
    sheet.fillRect(0, 0, canvas.width, canvas.height)
    sheet.imageSmoothingQuality = 'high'
    sheet.drawImage(picture, 0, 0, canvas.width, canvas.height)
  }
  picture.close()
  const small = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', quality))
  if (!small) throw notPossible('图片处理失败，请重试')
  const file = new File([small], `${photo.name.replace(/\.\w+$/, '')}.jpg`, { type: 'image/jpeg' })
  made.add(file)
  return file
}

const isPhoto = ({ type, name }: File): boolean => /^image\/(?!svg|gif)/.test(type) || /\.hei[cf]$/i.test(name)

/** Pictures that are chosen on a phone are photos, whichever way they were picked. */
export const readyToSend = (file: File): File | Promise<File> =>
  hasCoarsePointer() && isPhoto(file) ? smallPhoto(file) : file
