import { type AnyColumn, sum } from 'drizzle-orm'
import { MEGABYTE } from '#domain/files.ts'
import { countUse } from '../access/attempts.ts'
import { countForNewcomers } from '../access/newcomers.ts'
import type { Db } from '../database/database.ts'
import { checkSpaceForFiles } from '../free-space.ts'
import { hold } from '../hold.ts'
import { refuse } from '../refusal.ts'
import type { Settings } from '../settings.ts'
import { files } from './tables.ts'

const told = (megabytes: number): string =>
  megabytes >= 1024 ? `${Math.round((megabytes / 1024) * 10) / 10} GB` : `${megabytes} MB`

/** Where the sizes stand of all that a company keeps on the disk. */
const sizes: AnyColumn[] = [files.size]
/** For what an area keeps beside the uploaded files. */
export const takesRoom = (size: AnyColumn): number => sizes.push(size)

async function keptBy(db: Db): Promise<number> {
  let total = 0
  for (const size of sizes) {
    const [kept] = await db.select({ size: sum(size) }).from(size.table)
    total += Number(kept?.size ?? 0)
  }
  return total
}

/** Uploads are counted in them. */
const kilobytes = (bytes: number): number => Math.ceil(bytes / 1024)

const tooMuch = (message: string) => refuse(429, 'UPLOAD_QUOTA_REACHED', message)

interface Stored {
  userId: string
  size: number
}

/**
 * Before something of this size is kept in the same transaction: others of the company wait, so that nothing slips
 * through.
 */
export async function takeSpace(db: Db, settings: Settings, stored: Stored, now: Date): Promise<void> {
  const { COMPANY_STORAGE_MB, DATA_DIR } = settings
  await checkSpaceForFiles(DATA_DIR)
  await hold(db, 'storage')
  if ((await keptBy(db)) + stored.size > COMPANY_STORAGE_MB * MEGABYTE) {
    const message = `公司的附件空间（${told(COMPANY_STORAGE_MB)}）已用完，请联系系统管理员扩大`
    throw refuse(413, 'COMPANY_STORAGE_FULL', message)
  }
  const wait = await countStoredByNewcomers(db, settings, stored, now)
  if (wait) throw tooMuch(`注册未满 7 天的账号今天共用的存储空间已用完，请在 ${wait}后继续`)
}

/** What only shows its size when it is made counts afterwards. */
export const countStoredByNewcomers = (db: Db, settings: Settings, { userId, size }: Stored, now: Date) => {
  const most = kilobytes(settings.NEWCOMERS_UPLOADS_PER_DAY_MB * MEGABYTE)
  return countForNewcomers(db, { what: 'stored', userId, most, amount: kilobytes(size) }, now)
}

/** Before files that somebody brings in. */
export async function takeRoom(db: Db, settings: Settings, stored: Stored, now: Date): Promise<void> {
  await takeSpace(db, settings, stored, now)
  const { UPLOADS_PER_DAY_MB } = settings
  const limit = { most: kilobytes(UPLOADS_PER_DAY_MB * MEGABYTE), minutes: 1440 }
  const wait = await countUse(db, `stored ${stored.userId}`, limit, now, kilobytes(stored.size))
  if (wait) throw tooMuch(`您一天最多可上传 ${told(UPLOADS_PER_DAY_MB)} 的文件，请在 ${wait}后继续，或压缩后重试`)
}
