import { readFile } from 'node:fs/promises'
import { unzipSync } from 'fflate'
import { decoded } from './decoded.mjs'

/** Unpacked. */
const largestArchive = 60_000_000
/** An invoice with some thousand lines. */
const largestXml = 4_000_000

/** The XML files of an archive, as they are and as text, whatever else lies beside them. */
export async function xmlFilesIn(path, mostFiles) {
  const archive = await readFile(path)
  // Names that aren't marked as UTF-8 come from a Chinese Windows.
  const unpack = (filter) => unzipSync(archive, { filter, filenameDecoder: decoded })
  const found = []
  if (!attempt(() => unpack((file) => void (isXml(file) && found.push(file))))) {
    return { problem: '这不是 ZIP 压缩包或已损坏，请重新打包后上传' }
  }
  if (found.length > mostFiles) return { problem: `压缩包中的 XML 文件超过 ${mostFiles} 个，请拆分后重新上传` }
  const isFine = (file) => isXml(file) && file.originalSize <= largestXml
  if (found.filter(isFine).reduce((sum, { originalSize }) => sum + originalSize, 0) > largestArchive) {
    return { problem: '压缩包解压后过大，请拆分后重新上传' }
  }
  // One torn file must not take the others along.
  const all = attempt(() => unpack(isFine))
  const files = found.map((file) => {
    const { name } = file
    if (!isFine(file)) return { name, problem: '文件过大，不是发票文件' }
    const content = (all ?? attempt(() => unpack((one) => one.name === name)))?.[name]
    return content ? { name, content, text: decoded(content).trim() } : { name, problem: '文件已损坏或有密码保护' }
  })
  return { files }
}

/** Apple's archives hold a shadow of each file. */
const isXml = ({ name }) => /\.xml$/i.test(name) && !/(^|\/)\.[^/]*$|^__MACOSX\//.test(name)

function attempt(work) {
  try {
    return work()
  } catch {
    return undefined
  }
}
