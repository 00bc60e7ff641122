import { sum } from 'drizzle-orm'
import { countUse } from '../access/attempts.ts'
import type { Db } from '../database/database.ts'
import { hold } from '../hold.ts'
import { refuse } from '../refusal.ts'
import type { Settings } from '../settings.ts'
import { files } from './tables.ts'

const megabyte = 1024 * 1024

const told = (megabytes: number): string =>
  megabytes >= 1024 ? `${Math.round((megabytes / 1024) * 10) / 10} GB` : `${megabytes} MB`

/** Before files of this size are stored in the same transaction: others of the company wait, so that none slips through. */
export async function takeRoom(
  db: Db,
  { COMPANY_STORAGE_MB, UPLOADS_PER_DAY_MB }: Settings,
  { userId, size }: { userId: string; size: number },
  now: Date,
): Promise<void> {
  await hold(db, 'storage')
  const [kept] = await db.select({ size: sum(files.size) }).from(files)
  if (Number(kept?.size ?? 0) + size > COMPANY_STORAGE_MB * megabyte) {
    const message = `公司的附件空间（${told(COMPANY_STORAGE_MB)}）已用完，请联系系统管理员扩大`
    throw refuse(413, 'COMPANY_STORAGE_FULL', message)
  }
  // Counted in kilobytes.
  const limit = { most: UPLOADS_PER_DAY_MB * 1024, minutes: 1440 }
  const wait = await countUse(db, `stored ${userId}`, limit, now, Math.ceil(size / 1024))
  if (!wait) return
  const message = `您一天最多可上传 ${told(UPLOADS_PER_DAY_MB)} 的文件，请在 ${wait}后继续，或压缩后重试`
  throw refuse(429, 'UPLOAD_QUOTA_REACHED', message)
}
