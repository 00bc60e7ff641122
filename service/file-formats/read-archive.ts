import type { Whose } from '../core/fair-turns.ts'
import { refuse } from '../core/refusal.ts'
import { inOwnProcess } from './in-own-process.ts'

export type ArchivedFile = { name: string } & ({ content: Uint8Array; text: string } | { problem: string })

/** The XML files of a ZIP archive, in folders too; the others are left out. */
export async function readXmlArchive(path: string, mostFiles: number, whose: Whose): Promise<ArchivedFile[]> {
  const answer = await inOwnProcess<{ files: ArchivedFile[] }>({ path, mostFiles }, whose)
  if ('problem' in answer) throw refuse(422, 'ARCHIVE_UNREADABLE', answer.problem)
  return answer.files
}
