import { mkdir, statfs } from 'node:fs/promises'
import { MEGABYTE } from '#domain/files.ts'
import { log } from './log.ts'
import { refuse } from './refusal.ts'

/** Small disks have less to spare. */
const leftByFiles = { most: 2048 * MEGABYTE, part: 0.05 }

async function spaceIn(folder: string): Promise<{ free: number; whole: number }> {
  const { bavail, blocks, bsize } = await statfs(folder)
  return { free: bavail * bsize, whole: blocks * bsize }
}

/** A nearly full disk still takes small changes, but no longer a new voucher or a file. */
export async function hasSpace(folder: string): Promise<boolean> {
  try {
    await mkdir(folder, { recursive: true })
    return (await spaceIn(folder)).free > 32 * MEGABYTE
  } catch {
    return false
  }
}

/** Files stop coming in before the disk is full, so that vouchers can still be saved. */
export async function checkSpaceForFiles(folder: string): Promise<void> {
  const { free, whole } = await spaceIn(folder)
  if (free >= Math.min(leftByFiles.most, whole * leftByFiles.part)) return
  log('error', 'the disk is nearly full, so no files are taken', { folder, freeMegabytes: Math.round(free / MEGABYTE) })
  throw refuse(413, 'DISK_NEARLY_FULL', '平台存储空间不足，暂时不能保存文件，记账不受影响；请联系平台管理员，稍后重试')
}
