/*
 * Reads files back out of the conversation's messages and puts into words what can be said of
 * them. fileIn turns a marked user message into a SentFile, with a problem or an invoice where its
 * text holds one, and the other functions work on lists of these. invoicesIn keys invoices by
 * number, so a later copy replaces an earlier one, while an invoice without a number is keyed by
 * itself and stays.
 */
import { formatAmount } from '#domain/money.ts'
import type { ModelMessage } from '../../ai/index.ts'
import { anyInvoiceIn, type ElectronicInvoice } from '../../file-formats/index.ts'
import { fileMark } from '../conversations/attachments.ts'

interface SentFile {
  name: string
  isPicture: boolean
  problem?: string | undefined
  invoice?: ElectronicInvoice | undefined
}

export function fileIn({ role, content, ...message }: ModelMessage): SentFile | undefined {
  if (role !== 'user' || !content.startsWith(fileMark)) return undefined
  // The name stands between the mark and the first line break, and the text is all that follows.
  const end = content.indexOf('\n')
  const text = content.slice(end + 1)
  // The pattern must fit the whole text, so a document that merely quotes such a notice has no
  // problem.
  const [, problem] = /^（无法读取：(.*)）$/.exec(text) ?? []
  return {
    name: content.slice(fileMark.length, end),
    isPicture: 'images' in message,
    problem,
    invoice: anyInvoiceIn(text),
  }
}

/** Each once: people send a file again when they are asked for something. */
export const invoicesIn = (files: readonly SentFile[]): ElectronicInvoice[] => [
  ...new Map(files.flatMap(({ invoice }) => (invoice ? [[invoice.number || invoice, invoice]] : []))).values(),
]

const names = (files: readonly SentFile[]): string => files.map(({ name }) => `“${name}”`).join('、')

/** Nobody shall think that a plan takes account of them. */
export function unreadIn(files: readonly SentFile[]): string {
  // With nothing unread the result is empty, so it can be put before any answer; otherwise it ends
  // in a blank line.
  const unread = files.filter(({ invoice }) => !invoice)
  return unread.length > 0 ? `${names(unread)} 的内容未识别，只作为附件保存。\n\n` : ''
}

const xml = /\.xml$/i
const table = /\.(?:csv|xlsx?)$/i
const contract = /合同|协议/

/** What can be said of files without a model, with the way by hand. */
export function aboutFiles(files: readonly SentFile[]): string {
  const pictures = files.filter(({ isPicture }) => isPicture)
  // Documents and XML files with a problem stay out of these two lists, because the problem gets a
  // line of its own in the answer.
  const documents = files.filter(({ isPicture, problem, name }) => !isPicture && !problem && !xml.test(name))
  const others = files.filter(({ problem, name }) => !problem && xml.test(name))
  // Entries whose condition fails are false or undefined and are filtered out before joining. The
  // last one is unconditional, so the answer is never empty.
  return [
    ...files.map(({ name, problem }) => problem && `“${name}”：${problem}。`),
    pictures.length > 0 && `识别图片 ${names(pictures)} 需要配置 AI 模型。`,
    others.length > 0 && `${names(others)} 不是完整的电子发票，请向开票方重新索取 XML 文件。`,
    documents.length > 0 && `分析文件 ${names(documents)} 需要配置 AI 模型；XML 格式的电子发票可以直接读取。`,
    documents.some(({ name }) => table.test(name)) && '银行流水请在“银行对账”页面导入。',
    documents.some(({ name }) => contract.test(name)) && '合同可以按规则审查：请再发送一次文件，并写上“审查这份合同”。',
    '您可以写明日期、金额和用途，例如“今天支付办公费 300 元”，文件会作为凭证附件保存；也可以在“新建凭证”页面手工填写。',
  ]
    .filter(Boolean)
    .join('\n')
}

export const inWords = ({ number, kind, issue_date, buyer, seller, amount, tax, total }: ElectronicInvoice): string =>
  [
    `${kind} ${number}，${issue_date} 开具，${seller.name} 开给 ${buyer.name}：`,
    `金额 ${formatAmount(amount)}，税额 ${formatAmount(tax)}，价税合计 ${formatAmount(total)}。`,
  ].join('')
