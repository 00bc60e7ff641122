/**
 * Decides whether an uploaded workbook may be unpacked, without unpacking it. The check finds the
 * record at the archive's end, takes from it where the directory lies and how many entries it has,
 * then walks the entries and adds up the unpacked sizes they state. Failures are thrown as errors
 * with a message for the user.
 */
const damaged = 'Excel文件结构无效。请重新另存为 .xlsx 后再上传。'
const megabyte = 1024 * 1024
const mostEntries = 200
const largestArchive = 12 * megabyte
const largestPart = 4 * megabyte
/** Stands where the real number is kept elsewhere, as in archives beyond four gigabytes. */
const elsewhere = 0xffffffff

const endLength = 22
const longestComment = 65_535
const headerLength = 46

/** Fails for a workbook that can't be one or unfolds beyond measure, judging by its directory alone. */
export function checkXlsxArchive(file: Uint8Array): void {
  // The array may be a window into a larger buffer, so the view needs its offset and length;
  // places then count from the file's own start.
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength)
  const isArchive = file[0] === 0x50 && file[1] === 0x4b
  const end = isArchive ? endOf(view) : -1
  if (end < 0) throw new Error(damaged)
  const [disk, directoryDisk, entriesHere, entries] = [4, 6, 8, 10].map((place) => view.getUint16(end + place, true))
  const [size = 0, offset = 0] = [12, 16].map((place) => view.getUint32(end + place, true))
  const isWhole = disk === 0 && directoryDisk === 0 && entriesHere === entries
  const isOrdinary = size !== elsewhere && offset !== elsewhere && offset + size <= file.length
  // `!entries` also refuses an archive with no parts at all.
  if (!isWhole || !isOrdinary || !entries || entries > mostEntries) throw new Error(damaged)
  checkEntries(view, offset, entries)
}

/** The record that ends the archive, before a comment of any length. */
function endOf(view: DataView): number {
  const last = view.byteLength - endLength
  // Searches backwards, since the record's distance from the end depends on its comment. A file
  // shorter than the record makes `last` negative, so the loop doesn't run and the result is -1.
  for (let place = last; place >= Math.max(0, last - longestComment); place--) {
    if (view.getUint32(place, true) === 0x06054b50) return place
  }
  return -1
}

function checkEntries(view: DataView, start: number, entries: number): void {
  let place = start
  let unfolded = 0
  for (let entry = 0; entry < entries; entry++) {
    // The bounds come first because reading past the view would throw a RangeError instead of the
    // message for users.
    if (place + headerLength > view.byteLength || view.getUint32(place, true) !== 0x02014b50) throw new Error(damaged)
    const [packedSize, size = 0] = [20, 24].map((at) => view.getUint32(place + at, true))
    const [nameLength = 0, extraLength = 0, commentLength = 0] = [28, 30, 32].map((at) =>
      view.getUint16(place + at, true),
    )
    const next = place + headerLength + nameLength + extraLength + commentLength
    // In ZIP, 0 means stored and 8 means deflated.
    const isReadable = [0, 8].includes(view.getUint16(place + 10, true))
    if (next > view.byteLength || packedSize === elsewhere || size === elsewhere || !isReadable) {
      throw new Error(damaged)
    }
    // Added up before the part's own check: three parts of four megabytes reach the limit of
    // twelve and pass, a fourth fails.
    unfolded += size
    if (unfolded > largestArchive) throw new Error('Excel文件解压后过大。请只保留期初余额工作表后重新上传。')
    checkPart(nameAt(view, place + headerLength, nameLength), size)
    place = next
  }
}

/** The names that matter are plain letters. */
const nameAt = (view: DataView, start: number, length: number): string =>
  Array.from({ length }, (_, index) => String.fromCharCode(view.getUint8(start + index)))
    .join('')
    .toLowerCase()

/**
 * Expects the name in lower case, as `nameAt` gives it. Large parts of other kinds, such as
 * pictures, pass here and are held only by the total.
 */
function checkPart(name: string, size: number): void {
  if (size <= largestPart) return
  if (name.startsWith('xl/worksheets/') && name.endsWith('.xml')) {
    throw new Error('Excel工作表内容过大。请只保留最多1000行、20列的期初余额数据。')
  }
  if (name === 'xl/sharedstrings.xml') throw new Error('Excel共享字符串内容过大。请简化文件后重新上传。')
}
