import type { Day } from '../../dates.ts'
import {
  compare,
  foundingIn,
  type Said,
  type Spoken,
  spokenOfIn,
  tellsFiguresFor,
  type Words,
  wantedIn,
  whatIsSaid,
} from './asked.ts'
import type { ComplianceCategory } from './catalogues.ts'
import { isSmall, kinds } from './vocabulary.ts'

export interface Searched {
  category: ComplianceCategory
  question: string
  /** Also what people call it otherwise. */
  tags: readonly string[]
  answer: string
  /** The place whose law it is. */
  jurisdiction: string | null
  /** For whom alone it is, beside what it says itself: 小规模纳税人. */
  kinds: readonly string[]
}

/** Of whoever asks, what entries may be limited to. */
export interface Asker {
  /** Such as 小规模纳税人. */
  kinds: ReadonlySet<string>
  founded: Day | null
}

/** Taxes and places with a law of their own: what holds for one says nothing about another. */
const ownRules = new RegExp(
  [
    '(?:个人|企业)?所得税|个税|利得税|薪俸税|营业税|土地增值税|增值税|消费税|销售税|关税|印花税|契税|房产税|物业税',
    '购置税|车船税|使用税|占用税|资源税|保护税|环保税|建设税|城建税|烟叶税|吨税|遗产税|赠与税|财产税|博彩税|旅游税',
    '香港|澳门|台湾|美国',
  ].join('|'),
  'g',
)

/** Whether an item names each tax and each place that is asked about. */
function namesAllOf(question: string, { question: asked, tags, answer, jurisdiction }: Searched): boolean {
  const text = [asked, ...tags, answer, jurisdiction].join(' ')
  return (question.match(ownRules) ?? []).every((name) => text.includes(name))
}

export interface Hit<Item> {
  item: Item
  /** It names the subject and what is asked of it, and holds for nothing narrower. */
  isSure: boolean
  /** It holds for less than was asked, as far as anybody knows. */
  isLimited: boolean
}

/** What an entry says, ready to be compared. */
interface Known {
  own: Said
  /** Its question in other words. */
  tags: readonly Said[]
  subject: Spoken
  answer: Spoken
}

/** What goes without saying in an entry of a category. */
const implied: Readonly<Partial<Record<ComplianceCategory, string>>> = { labor: '员工', contract: '合同', tax: '税' }

function read(item: Searched): Known {
  const { names, pairs } = spokenOfIn([item.question, ...item.tags].join(' '))
  return {
    own: whatIsSaid(item.question),
    tags: item.tags.map(whatIsSaid),
    subject: { names: new Set([...names, ...item.kinds, implied[item.category] ?? '']), pairs },
    answer: spokenOfIn(item.answer),
  }
}

/** Whether an entry is for others than whoever asks; undefined where nobody knows. */
function isForOthers({ question, answer }: Searched, founded: Day | null): boolean | undefined {
  const limit = foundingIn(question) ?? foundingIn(answer)
  if (!limit?.side) return false
  return founded ? (limit.side === 'before' ? founded >= limit.day : founded < limit.day) : undefined
}

const isOneOf = (kind: readonly string[], names: ReadonlySet<string>) => kind.some((name) => names.has(name))

/** It is about another kind of contract, company or taxpayer. */
const isAboutAnother = (asked: Said, { subject, answer }: Known): boolean =>
  kinds.some((kind) => {
    const named = kind.filter((name) => asked.names.has(name))
    return named.length > 0 && !isOneOf(named, subject.names) && !isOneOf(named, answer.names)
  })

/** What an employee owes holds for nobody else, and what fills a gap in a contract only where there is one. */
const cases = ['员工', '未约定']

/** It names a kind or a case of which nobody has spoken. */
const isNarrower = (asked: Said, { own }: Known, asker: Asker): boolean =>
  kinds.some((kind) => isOneOf(kind, own.names) && !isOneOf(kind, asked.names) && !isOneOf(kind, asker.kinds)) ||
  cases.some((name) => own.names.has(name) && !asked.names.has(name))

const subjectsOf = ({ names }: Said): string[] => [...names].filter((name) => !isSmall(name))

const isMeasured = ({ aspects }: Said): boolean => aspects.has('time') || aspects.has('amount')

/** How much of what is asked an entry speaks of. Of cases and ways, its answer may tell more than its question says. */
function coverOf(asked: Said, { subject, answer }: Known): number {
  const inAnswer = isMeasured(asked) ? 0.25 : 0.5
  const by = (one: ReadonlySet<string>, other: ReadonlySet<string>) => (word: string) =>
    one.has(word) ? 1 : other.has(word) ? inAnswer : 0
  return compare(asked, by(subject.names, answer.names), by(subject.pairs, answer.pairs))
}

/** How much of a wording of the entry's question has been asked. */
function metBy(asked: Said): (wording: Said) => number {
  const pairs = new Set(asked.others.flat())
  return (wording) =>
    compare(
      wording,
      (name) => Number(asked.names.has(name)),
      (pair) => Number(pairs.has(pair)),
    )
}

interface AskedPart extends Said {
  wanted: readonly Words[]
}
const readPart = (text: string): AskedPart => ({ ...whatIsSaid(text), wanted: wantedIn(text) })

/** Whether an entry speaks of what somebody wants to know. Where that is measured, its question has to. */
function speaksOfWanted(asked: AskedPart, { subject, answer }: Known): boolean {
  const texts = isMeasured(asked) ? [subject] : [subject, answer]
  return asked.wanted.every(
    ({ names, others }) =>
      [...names].every((name) => isSmall(name) || texts.some((text) => text.names.has(name))) &&
      others.every((pairs) => texts.some((text) => pairs.some((pair) => text.pairs.has(pair)))),
  )
}

const asksTheSame = (asked: Said, wording: Said): boolean =>
  asked.aspects.size === 0 || [...asked.aspects].some((aspect) => wording.aspects.has(aspect))

/** In which cases something holds, and how to go about it, are often told together. */
const asksForRules = ({ aspects }: Said): boolean => aspects.has('cases') || aspects.has('way')

const enough = 0.6
/** 董事可以兼任监事吗 says more than two subjects do, which are 0.8 of it. */
const nearlyAll = 0.81

interface Judged {
  isSure: boolean
  rank: number
}

function judge(asked: AskedPart, entry: Known): Judged | undefined {
  const { own, tags, subject } = entry
  // What is measured has to be the subject.
  if (isMeasured(asked) && subjectsOf(asked).some((name) => !subject.names.has(name))) return undefined
  if (!speaksOfWanted(asked, entry)) return undefined
  const met = metBy(asked)
  const isAsked = asksTheSame(asked, own) || tags.some((tag) => met(tag) >= nearlyAll && asksTheSame(asked, tag))
  const isAlike = isAsked || (asksForRules(asked) && asksForRules(own))
  // 社保怎么交 and 多久内要办社保 share their subject and nothing else.
  if (!isAlike && subjectsOf(asked).length < 2) return undefined
  const covered = coverOf(asked, entry)
  const known = Math.max(met(own), ...tags.map(met))
  if (known < enough || covered < (isAlike ? enough : nearlyAll)) return undefined
  return {
    isSure: isAsked && covered >= nearlyAll && known >= nearlyAll,
    // Of entries on one subject, the one that is asked in the same words.
    rank: covered + known + met(own) / 2 + Number(isAlike) / 2,
  }
}

/** A question, read once for all entries. */
interface Asked extends Asker {
  text: string
  whole: AskedPart
  /** People tell a story before they ask, so one clause that is met is enough. */
  clauses: readonly AskedPart[]
}

const isAsking = ({ aspects }: Said): boolean => aspects.size > 0

/** Of a message as long as a book, the last ones say what is asked. */
const mostClauses = 20

function readQuestion(text: string, asker: Asker): Asked {
  const clauses = text.split(/[，。；：？！,;:?!\n]+/).filter(Boolean)
  return {
    text,
    whole: readPart(text),
    clauses: clauses.length > 1 ? clauses.slice(-mostClauses).map(readPart).filter(isAsking) : [],
    kinds: asker.kinds,
    founded: foundingIn(text)?.day ?? asker.founded,
  }
}

/** For the same tax, kind and founding, and with a figure where one is asked for. */
const mayAnswer = ({ text, whole, founded }: Asked, item: Searched, entry: Known): boolean =>
  !isForOthers(item, founded) && namesAllOf(text, item) && tellsFiguresFor(text, item) && !isAboutAnother(whole, entry)

/** Whether nothing speaks against an entry that was found otherwise than by words. */
export function answersTo(question: string, asker: Asker): (item: Searched) => boolean {
  const asked = readQuestion(question, asker)
  return (item) => mayAnswer(asked, item, read(item))
}

/** How little an entry speaks of the story around a question: half of what only its answer mentions. */
const leftOut = (asked: Said, { subject, answer }: Known): number =>
  subjectsOf(asked)
    .filter((name) => !subject.names.has(name))
    .reduce((sum, name) => sum + (answer.names.has(name) ? 0.5 : 1), 0)

const byRank = (one: { rank: number }, other: { rank: number }) => other.rank - one.rank

/** The entries that answer a question, the best first. */
export function hitsOf<Item extends Searched>(question: string, items: readonly Item[], asker: Asker): Hit<Item>[] {
  const asked = readQuestion(question, asker)
  return items
    .flatMap((item) => {
      const entry = read(item)
      if (!mayAnswer(asked, item, entry)) return []
      const [best] = [asked.whole, ...asked.clauses].flatMap((part) => judge(part, entry) ?? []).sort(byRank)
      if (!best) return []
      const isLimited = isForOthers(item, asked.founded) === undefined || isNarrower(asked.whole, entry, asker)
      const left = leftOut(asked.whole, entry)
      const isSure = best.isSure && !isLimited && left < 1
      return [{ item, isLimited, isSure, rank: best.rank - Number(isLimited) - left }]
    })
    .sort(byRank)
}
