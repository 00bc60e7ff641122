/*
 * Reads from a contract's sentences when it starts and ends. A sentence with both days settles it;
 * otherwise start and end are sought apart, and a missing end is reckoned from the start and a
 * stated length. Matches in a clause about some other period, such as a trial or a warranty, are
 * passed over.
 */
import type { Day } from '#domain/dates.ts'
import { dayIn, dayPattern, endOfTerm, numberIn } from './figures.ts'
import type { Statement } from './statements.ts'

/** What lasts for a time of its own. */
const another = /试用|竞业|离职|质保|保修|质量保证|保密|免租|付款|支付|还款(?!期)|交货|交付|异议|检验|验收|投标/

const untilDay = new RegExp(
  `(?:自|从)? ?(${dayPattern}) ?(?:起|开始|生效|计算){0,2}[, ]?(?:至|到|-|—|~) ?(${dayPattern})`,
)
/** How long, never the end of a year such as "二〇二六年". */
const numeral = String.raw`(?<![\d〇零一二三四五六七八九十])(?:\d{1,2}|[一二三四五六七八九十两]{1,3})`
/**
 * These alternatives have no brackets of their own, so a pattern that uses them must wrap them in
 * a group.
 */
const named = '期限|有效期|租期|工期|(?:合同|协议|租赁|服务|许可|借款|聘用|合作|委托|代理)期'
/**
 * "租赁期限为3年" gives the count "3" and the unit "年".
 */
const length = new RegExp(`(?<!无固定)(?:${named})(?!限?[^,]{0,4}无固定)[^试保]{0,12}?(${numeral}) ?(年|个月)`)
const sinceSigned = /自[^,]{0,10}(?:签|盖章)[^,]{0,6}日起/
const fromDay = new RegExp(
  `(?:(?:生效|开工|起租|开始)(?:日期?|时间) ?: ?|(?:自|从) ?(?=(?:${dayPattern}) ?(?:起|生效|开始|$)))(${dayPattern})`,
)
const lastDay = new RegExp(
  `(?:(?:截止|到期|终止|届满|竣工)(?:日期?|时间)? ?(?:为|:)?|期[^,]{0,16}至(?= ?(?:${dayPattern}) ?止)) ?(${dayPattern})`,
)
const agreesOnTerm = new RegExp(`(?:${named})(?!内|届?满|间)[^,]{0,4}(?:为|:|自|共|至|${numeral} ?(?:年|个月))`)

export interface Term {
  start?: Day
  end?: Day
  /** The sentence that tells an end which is no day. */
  open?: string
}

/** "自…至…，其中试用期自…至…": what is found counts unless its own part of the sentence speaks of something else. */
function findIn(sentence: string, pattern: RegExp): RegExpExecArray | undefined {
  // The patterns carry no g flag; with one, exec would start the next sentence where the last
  // match ended.
  const found = pattern.exec(sentence)
  const part = found && sentence.slice(sentence.lastIndexOf(',', found.index) + 1, found.index + found[0].length)
  return found && part && !another.test(part) ? found : undefined
}

function firstIn(sentences: readonly string[], pattern: RegExp): RegExpExecArray | undefined {
  for (const sentence of sentences) {
    const found = findIn(sentence, pattern)
    if (found) return found
  }
  return undefined
}

/** From when to when a contract holds. */
export function termOf(statements: readonly Statement[], signed: Day | undefined): Term {
  const sentences = statements.map(({ plain }) => plain)
  const [, first, last] = firstIn(sentences, untilDay) ?? []
  if (first && last) {
    const [start, end] = [dayIn(first), dayIn(last)]
    return { ...(start && { start }), ...(end && { end }) }
  }
  const lasting = firstIn(sentences, length)
  const [, count, unit = ''] = lasting ?? []
  const from = firstIn(sentences, fromDay)?.[1]
  // The day of signing serves as the start just where the sentence with the length counts from
  // signing.
  const start = (from && dayIn(from)) ?? (sinceSigned.test(lasting?.input ?? '') ? signed : undefined)
  const until = firstIn(sentences, lastDay)?.[1]
  // A stated last day goes before a reckoned one.
  const end = (until && dayIn(until)) ?? (start && count ? endOfTerm(start, numberIn(count), unit) : undefined)
  const agreed = statements.find(({ plain }) => findIn(plain, agreesOnTerm) && !/无固定/.test(plain))
  return { ...(start && { start }), ...(end && { end }), ...(!end && agreed && { open: agreed.written }) }
}
