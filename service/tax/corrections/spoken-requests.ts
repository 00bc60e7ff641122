/*
 * Recognises sentences about tax corrections and turns them into the input of a query, a creation,
 * a binding or a confirmation. Each function answers undefined when the sentence isn't meant for
 * it. The calls of has do more than test: what they match counts as understood, and queryAsked
 * looks at what is left over, so some are made without using their result.
 */
import { yearOf } from '#domain/dates.ts'
import { type Heard, isQuery, type Said } from '../../agent/index.ts'

/* How plain sentences speak of corrections: "更正去年的企业所得税申报", "把这份底稿绑定到更正任务". */

type Sentence = Said['sentence']

/**
 * The last pattern takes 度 only directly behind a NUL character, so the same character inside an
 * ordinary word doesn't count.
 */
const taxWords = [/企业所得税|所得税/, /汇算清缴/, /年度|年报/, /报税|申报表?|纳税/, /税务|智能/, /(?<=\0)度/]

/** "更正" alone is said of vouchers too. */
function isAboutCorrection(sentence: Sentence): boolean {
  if (!sentence.has(/更正/)) return false
  // With map every pattern is tried; some alone would stop at the first match and leave the other
  // tax words unheard.
  const isAboutTax = taxWords.map((word) => sentence.has(word)).some(Boolean)
  return sentence.has(/任务/) || isAboutTax
}

/** Which task is meant, as far as that is said. */
function taskIn(sentence: Sentence): { fiscal_year?: number } {
  const year = sentence.year()
  isAboutCorrection(sentence)
  return year ? { fiscal_year: year } : {}
}

const asking = /进[展度]|状态|到哪(?:一?步)?|办到|办得/

export function queryAsked({ sentence }: Said): Heard | undefined {
  if (/底稿/.test(sentence.text) && sentence.has(/更正/) && sentence.has(/空白底稿|底稿的?(?:格式|模板|样式)/)) {
    isAboutCorrection(sentence)
    return { input: {} }
  }
  const fiscal_year = sentence.year()
  if (!isAboutCorrection(sentence)) return undefined
  const isAsked = sentence.has(asking) || isQuery(sentence.text)
  // Without a word of asking, a sentence still counts as a query if it names a task and nothing
  // else remains, as in "更正任务".
  return isAsked || (/任务/.test(sentence.text) && sentence.left.length === 0) ? { input: { fiscal_year } } : undefined
}

const making = /创建|新建|建立|建|发起|开始|启动|办理|做/

/** Last year's return is the one that people find wrong. */
export function creatingAsked({ sentence, facts }: Said): Heard | undefined {
  // These test the bare text, so a sentence that belongs to another function is given up before
  // any of its words are taken.
  if (/底稿/.test(sentence.text) || asking.test(sentence.text) || isQuery(sentence.text)) return undefined
  const year = sentence.year()
  if (!isAboutCorrection(sentence)) return undefined
  const isMade = sentence.has(making)
  sentence.has(/一[项个]/)
  const isTask = /任务/.test(sentence.text)
  // A verb of making is needed only when a task is named: "更正去年的企业所得税申报" is enough by itself. With
  // no year said, a day in 2026 gives 2025.
  return isMade || !isTask ? { input: { fiscal_year: year ?? yearOf(facts.today) - 1 } } : undefined
}

export function bindingAsked({ sentence }: Said): Heard | undefined {
  if (!sentence.has(/底稿|工作簿/)) return undefined
  if (!sentence.has(/重新绑定|绑定|关联|换成|替换|更换|更新|作为|当作|用作|载入|使用|这是/)) return undefined
  const input = taskIn(sentence)
  sentence.has(/[这该此]?[份个张]?(?:附件|文件|表格?|工作簿)/)
  sentence.has(/唯一的?(?:最新版?)?|最新版?/)
  sentence.has(/[这该此新][份个张]?/)
  sentence.has(/[用以拿]/)
  return { input, readsFiles: true }
}

export function confirmingAsked({ sentence }: Said): Heard | undefined {
  // 数据 and 资料 are everyday words, so they count only when 更正 stands somewhere before them; 底稿
  // needs no such company.
  if (!sentence.has(/确认/) || !sentence.has(/底稿|(?<=更正.*)(?:数据|资料)/)) return undefined
  const input = taskIn(sentence)
  sentence.has(/底稿/)
  sentence.has(/无误|没有?问题|正确|生成门户队列/)
  return { input }
}
