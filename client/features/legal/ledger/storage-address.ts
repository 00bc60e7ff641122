/** Where the file of an address is kept: its last part is the name, what stands before it the bucket. */
export function parseStorageFileUrl(address: string): { bucket: string; filename: string } | undefined {
  const here = 'http://here.invalid'
  if (!URL.canParse(address, here)) return undefined
  const parts = new URL(address, here).pathname.split('/').filter(Boolean)
  const filename = parts.at(-1)
  const bucket = parts.slice(parts.indexOf('uploads') + 1, -1).join('/')
  return filename && bucket ? { bucket, filename } : undefined
}
