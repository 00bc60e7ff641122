/**
 * Derives from a file's name and size what a screen tells of it. The ending after the last dot
 * picks the kind and heads the label, and the size follows in a rounded unit.
 */
const kinds = {
  pdf: ['pdf'],
  spreadsheet: ['xls', 'xlsx', 'csv'],
  document: ['doc', 'docx', 'ofd', 'xml', 'txt'],
  image: ['png', 'jpg', 'jpeg', 'webp', 'gif', 'heic'],
  archive: ['zip', 'rar', '7z'],
} as const
type AttachmentKind = keyof typeof kinds | 'other'

export function fileExtension(name: string): string {
  // Dots and both slashes are shut out of the ending, so a dot in a folder's name doesn't count:
  // `C:\docs.old\账单` has none.
  const [, extension = ''] = /\.([^./\\]*)$/.exec(name) ?? []
  return extension
}

export function attachmentKindOf(name: string): AttachmentKind {
  const extension = fileExtension(name).toLowerCase()
  const found = Object.entries(kinds).find(([, extensions]) => extensions.some((known) => known === extension))
  return (found?.[0] as AttachmentKind | undefined) ?? 'other'
}

/** "512B", "1.5KB", "20KB", "5.0MB". */
export function formatFileSize(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes < 0) return '0B'
  if (bytes < 1024) return `${Math.round(bytes)}B`
  // 1_572_864 has a log2 of about 20.6, so power 2, size 1.5 and MB. The cap at 3 keeps the index
  // within the unit list.
  const power = Math.min(3, Math.floor(Math.log2(bytes) / 10))
  const size = bytes / 1024 ** power
  return `${size < 10 ? size.toFixed(1) : Math.round(size)}${['KB', 'MB', 'GB'][power - 1]}`
}

/** "PDF 182KB" */
export const attachmentMetaText = (name: string, bytes?: number): string =>
  [fileExtension(name).toUpperCase().slice(0, 8), bytes === undefined ? '' : formatFileSize(bytes)]
    .filter(Boolean)
    .join(' ')
