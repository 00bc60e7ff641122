import { ContractFileTypes } from '../contracts/catalogues.ts'

export const largestReviewedFile = 10 * 1024 * 1024
export const tooLargeToReview = '文件不能超过 10MB，请压缩或拆分后重新上传'

const known = ContractFileTypes.split(',')

/** What the page for reviews takes. Without a type, as some browsers leave it, the name tells. */
export function isReviewableFile({ type, name }: { type: string; name: string }): boolean {
  const [plain = ''] = type.split(';')
  const mime = plain.trim().toLowerCase()
  return (
    mime.startsWith('image/') ||
    known.some((one) => one === mime || (one.startsWith('.') && name.toLowerCase().endsWith(one)))
  )
}
