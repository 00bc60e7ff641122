import { carriedOver, type Theirs } from '#domain/seen.ts'

/** What somebody else has saved in the fields of a record that are being typed in, for forms that keep only what was typed. */
export const savedByOthers = (begunWith: object = {}, edits: object, stored: object = {}): Theirs =>
  carriedOver(begunWith, { ...begunWith, ...edits }, stored).theirs

/** The hint below such a field. */
export const theirHint = (theirs: Theirs, name: string): string | undefined =>
  name in theirs ? `其他人已保存的内容：${theirs[name] ?? '（空）'}` : undefined
