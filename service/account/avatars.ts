import { and, eq, ne } from 'drizzle-orm'
import { LARGEST_PICTURE } from '#domain/files.ts'
import type { Db } from '../core/database/database.ts'
import { isId, newId } from '../core/ids.ts'
import { notFound, refuse } from '../core/refusal.ts'
import { avatars } from './tables.ts'

const sizes = [64, 128, 256, 512]
const shownSize = 256
const readable = new Set(['jpeg', 'png', 'webp', 'gif'])

/** Draws the picture anew, so that nothing of the file but its pixels is kept. */
export async function drawAvatar(file: File | string | null): Promise<{ size: number; image: Buffer }[]> {
  if (!(file instanceof File)) throw refuse(422, 'VALIDATION_ERROR', '没有收到图片，请重新选择')
  if (file.size > LARGEST_PICTURE) throw refuse(413, 'TOO_LARGE', '图片大小不能超过 10MB')
  const source = Buffer.from(await file.arrayBuffer())
  // It takes 30 MB, and few processes ever draw a picture.
  const { default: sharp } = await import('sharp')
  try {
    const picture = sharp(source, { limitInputPixels: 64_000_000, failOn: 'error' })
    if (!readable.has((await picture.metadata()).format ?? '')) throw new Error('not a picture that browsers show')
    return await Promise.all(
      sizes.map(async (size) => ({
        size,
        image: await picture.clone().rotate().resize(size, size, { fit: 'cover' }).webp({ quality: 85 }).toBuffer(),
      })),
    )
  } catch {
    throw refuse(422, 'UNREADABLE_IMAGE', '无法读取这张图片，请换一张 JPG、PNG、WebP 或 GIF 图片')
  }
}

/** Each picture has a name of its own, so that browsers may keep it for good. */
export async function storeAvatar(
  db: Db,
  userId: string,
  images: { size: number; image: Buffer }[],
  now: Date,
): Promise<string> {
  const id = newId(now.getTime())
  await db.insert(avatars).values(images.map((image) => ({ id, userId, ...image })))
  await db.delete(avatars).where(and(eq(avatars.userId, userId), ne(avatars.id, id)))
  return `/uploads/avatars/${id}-${shownSize}.webp`
}

export const removeAvatars = (db: Db, userId: string) => db.delete(avatars).where(eq(avatars.userId, userId))

export async function readAvatar(db: Db, name: string): Promise<Response> {
  const [, id = '', size] = /^([\da-f-]{36})-(\d{1,4})\.webp$/.exec(name) ?? []
  const [found] = isId(id)
    ? await db
        .select()
        .from(avatars)
        .where(and(eq(avatars.id, id), eq(avatars.size, Number(size))))
    : []
  if (!found) throw notFound('图片')
  return new Response(new Uint8Array(found.image), {
    headers: { 'content-type': 'image/webp', 'cache-control': 'public, max-age=31536000, immutable' },
  })
}
