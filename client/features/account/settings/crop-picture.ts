/**
 * Turns a selection on a displayed picture into a 512 by 512 JPEG. The selection arrives in
 * displayed pixels, `sourceArea` scales it to the picture's own pixels, and the canvas draws that
 * part over its full surface. A selection that isn't square would come out stretched.
 */
const side = 512
const quality = 0.95

export interface Area {
  x: number
  y: number
  width: number
  height: number
}

interface Shown {
  width: number
  height: number
  naturalWidth: number
  naturalHeight: number
}

/** The selection to begin with, in displayed pixels. */
export function centredSquare({ width, height }: Pick<Shown, 'width' | 'height'>): Area & { unit: 'px' } {
  // Nine tenths of the shorter side: 800 by 400 gives a length of 360, placed at x 220 and y 20.
  const length = Math.min(width, height) * 0.9
  return { unit: 'px', x: (width - length) / 2, y: (height - length) / 2, width: length, height: length }
}

/** A selection in displayed pixels, as it lies on the picture itself. */
export function sourceArea({ x, y, width, height }: Area, shown: Shown): Area {
  // A 1600 by 800 picture shown at 800 by 400 gives a factor of 2 each way, so x 220 becomes 440
  // and width 360 becomes 720.
  const [across, down] = [shown.naturalWidth / shown.width, shown.naturalHeight / shown.height]
  return { x: x * across, y: y * down, width: width * across, height: height * down }
}

/**
 * Replaces only the last extension: "a.b.png" becomes "a.b.jpg". A name without a dot stays as it
 * is.
 */
export const jpegName = (name: string): string => name.replace(/\.[^.]*$/, '.jpg')

/**
 * A missing context throws at once, while a failed encoding rejects the promise, so callers should
 * await this inside a try block to catch both.
 */
export function cropPicture(picture: HTMLImageElement, selection: Area): Promise<Blob> {
  const canvas = document.createElement('canvas')
  canvas.width = side
  canvas.height = side
  const context = canvas.getContext('2d')
  if (!context) throw new Error('No 2d context')
  context.imageSmoothingQuality = 'high'
  const { x, y, width, height } = sourceArea(selection, picture)
  context.drawImage(picture, x, y, width, height, 0, 0, side, side)
  return new Promise((done, failed) =>
    canvas.toBlob((blob) => (blob ? done(blob) : failed(new Error('Canvas is empty'))), 'image/jpeg', quality),
  )
}
