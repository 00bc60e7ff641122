/** Spreadsheet programs in China save in GB 18030 unless they are told otherwise. */
export function decoded(file) {
  if (file[0] === 0xff && file[1] === 0xfe) return new TextDecoder('utf-16le').decode(file)
  try {
    // Where the end is cut in the middle of a character, what stands before it is still whole.
    return new TextDecoder('utf-8', { fatal: true }).decode(file, { stream: true })
  } catch {
    return new TextDecoder('gb18030').decode(file, { stream: true })
  }
}
