import type { Day } from '../../dates.ts'
import { everydayWords, pairsOf, plainly, tellingPairs, tellingWords } from './everyday-words.ts'
import { isCommon, isSmall, namedIn, vocabulary } from './vocabulary.ts'
import { placesOfWanted } from './wanted.ts'

/** What somebody wants to be told of a subject. */
type Aspect = 'time' | 'amount' | 'cases' | 'way' | 'meaning'

const signs: readonly (readonly [Aspect, RegExp])[] = [
  [
    'time',
    /多久|多长|几个?(?:年|月|天|日|小?时|周|岁)|多少个?(?:年|天|日|月|小时)|什么时候|何时|哪天|期限|有效期|截止|最[晚迟]|几月(?:几[号日])?/g,
  ],
  [
    'amount',
    /多少(?!个?(?:年|天|日|月|小时))|几倍|几成|几折|打.折|花钱|收费|百分之几|几个点|怎么[算赔]|计算|折算|程度|标准|费用|比例|利率|税率|[上下]限|最[高低]/g,
  ],
  // Whether something is so depends on the case.
  [
    'cases',
    /哪[些种]|归谁|谁来|什么(?:情况|条件|内容)|写什么|[吗嘛]|[能可]否|可以|是否|有效(?!期)|合法|不行|不能|(\p{Script=Han})不\1/gu,
  ],
  ['meaning', /是什么(?!时候|情况)|什么(?:意思|作用|是)|含义|怎么写|模板|范本/g],
  ['way', /怎么(?![算赔写])|怎样|如何|手续|流程|程序|要求|办理/g],
]

const numeral = '[\\d〇零一二两三四五六七八九十百千万半几]'
const quantity = new RegExp(
  [
    `${numeral}{1,9}分之${numeral}{1,9}|双倍`,
    `(?:不?满|第)?${numeral}[,.\\d〇零一二两三四五六七八九十百千万]{0,20}个?多?(?:${[
      '年半?|月|天|日|周|小时|岁|季?度',
      '人|元|块|万|次|倍|%|号|级|份|套|家|位|折',
    ].join('|')})`,
  ].join('|'),
  'g',
)

/** 试用期能约定三个月吗 asks for a figure, though it names one. */
const atEnd = (units: string) =>
  new RegExp(
    `((?:提前|最[长多少高低]|约定|能|可以|收|打|付|按|(?<!还)是)\\p{Script=Han}??)${numeral}{1,9}个?(?:${units})(?:就?可以)?(?:[吗嘛][？?]?|$)`,
    'u',
  )
const timeAtEnd = atEnd('年|月|天|日|周|小时')
const sumAtEnd = atEnd('元|块|万元?|倍|%|折')

const figure = (units: string) => new RegExp(`${numeral} ?个?(?:工作)?(?:${units})`)

/** Whoever asks for a figure is told one, in a measure that fits. */
const figures: readonly (readonly [asked: RegExp, told: RegExp])[] = [
  [/几个?(?:天|日|小?时)|多少个?(?:天|日|小时)/, figure('日|天|小时|月|周')],
  [/几个?(?:年|岁)|多少年/, figure('年|岁|月')],
  [/几个?月(?!工资|薪)|多少个?月/, figure('月|年|日|天')],
  [/(?:什么时候|何时)(?!必须|应该|需?要)/, figure('日|天|周|月|年|岁')],
  [/几[号月]|哪天/, figure('日|天|周|月')],
  [/几份|多少份/, figure('份')],
  [/几次|多少次/, figure('次')],
  [/哪里|[在去]哪|哪个(?:部门|机关|网站|平台)/, /部门|机关|法院|仲裁|系统|网站|[在住]地/],
  [/多久|多长|截止/, figure('日|天|小时|周|月|年|岁')],
  [/多少(?!个?(?:年|天|日|月|小时))|几倍|几成|几折|百分之几|几个点/, /\d|倍|分之|半|不(?:得超)?过/],
]

/** An entry that is asked the same way tells it, in whichever measure. */
export const tellsFiguresFor = (question: string, entry: { question: string; answer: string }): boolean =>
  figures.every(([asked, told]) => !asked.test(question) || asked.test(entry.question) || told.test(entry.answer))

export interface Words {
  /** Meanings that the vocabulary knows. */
  names: ReadonlySet<string>
  /** Other words, each by its pairs of characters. */
  others: readonly (readonly string[])[]
}

/** A text by its subject and by what is asked of it. */
export interface Said extends Words {
  aspects: ReadonlySet<Aspect>
}

/** A sum in wages, and a yes or no to a figure: both ask for the figure itself. */
const inOtherWords = (text: string): string =>
  text
    .replace(/几个?月的?(?:工资|薪水)/g, '多少')
    .replace(timeAtEnd, '$1多久')
    .replace(sumAtEnd, '$1多少')

const clauseAsks = (clause: string): Aspect[] => {
  const asked = signs.filter(([, sign]) => clause.search(sign) >= 0).map(([aspect]) => aspect)
  // 最长可以约定多久 asks for a time, not whether.
  const figures = asked.filter((aspect) => aspect === 'time' || aspect === 'amount')
  return figures.length > 0 ? figures : asked
}

/** Single characters that help others to a meaning. */
const light =
  /^[前后内外中给付交发收拿用得才到从当再多少新老该为对等按另各则由向于且走开人钱出提干赶掉回替点定管票跟低]$/

function wordsOf(plain: string): Words {
  const { names, rest } = namedIn(plain)
  const left = signs.reduce((before, [, sign]) => before.replaceAll(sign, ' '), rest).replace(quantity, ' ')
  const others = tellingWords(left).filter((word) => !light.test(word))
  return { names, others: others.map(pairsOf) }
}

const clausesOf = (plain: string): string[] => plain.split(/[，。；？,;?]/)

export function whatIsSaid(text: string): Said {
  const plain = inOtherWords(plainly(text))
  return { ...wordsOf(plain), aspects: new Set(clausesOf(plain).flatMap(clauseAsks)) }
}

const saysAnything = ({ names, others }: Words): boolean => names.size > 0 || others.length > 0

/** What somebody wants to know of the subject; nothing where it is asked as a whole, as in 年假有几天. */
export const wantedIn = (question: string): Words[] =>
  clausesOf(inOtherWords(plainly(question))).flatMap(
    (clause) => placesOfWanted(clause).map(wordsOf).find(saysAnything) ?? [],
  )

/** All that a text speaks of, to look others up in. */
export interface Spoken {
  names: ReadonlySet<string>
  /** Pairs of characters, and all single ones. */
  pairs: ReadonlySet<string>
}

export const spokenOfIn = (text: string): Spoken => ({
  names: namedIn(plainly(text)).names,
  pairs: new Set([...tellingPairs(text), ...plainly(text)]),
})

/** Whether a text speaks of all that a question names. */
export function speaksOf(text: string, question: string): boolean {
  const { names, pairs } = spokenOfIn(text)
  const asked = whatIsSaid(question)
  return [...asked.names].every((name) => names.has(name)) && asked.others.flat().every((pair) => pairs.has(pair))
}

/** An index is good for as long as texts are read in the same way. */
export const wayOfReading = JSON.stringify([everydayWords, vocabulary])

/** What an entry is found by: it has these where a question has `tellingIn`. */
export function wordsIn(text: string): Set<string> {
  return new Set([...namedIn(plainly(text)).names, ...tellingPairs(text)])
}

/** 有哪些合同 asks for a list, not for law: a common word is none on its own. */
const hasSubject = ({ names, others, aspects }: Said): boolean =>
  others.length > 0 || (names.size > 1 && aspects.size > 0) || [...names].some((name) => !isCommon(name))

/** What entries are searched by; nothing where no subject is named. */
export function tellingIn(question: string): string[] {
  const said = whatIsSaid(question)
  return hasSubject(said) ? [...said.names, ...said.others.flat()] : []
}

/** How much of what is said others speak of, from 0 to 1; 0 also where no subject is named. */
export function compare(said: Said, byName: (name: string) => number, byPair: (pair: string) => number): number {
  if (!hasSubject(said)) return 0
  const { names, others } = said
  let [all, met] = [0, 0]
  const count = (weight: number, share: number) => {
    all += weight
    met += weight * share
  }
  for (const name of names) count(isSmall(name) ? 0.3 : 1, byName(name))
  for (const pairs of others) {
    const share = pairs.reduce((sum, pair) => sum + byPair(pair), 0) / pairs.length
    // A short word that nobody has listed may be a turn of speech, and half a word is another one.
    count(pairs[0]?.length === 1 ? 0.4 : Math.min(1, 0.25 + 0.25 * pairs.length), share ** 2)
  }
  return all && met / all
}

/** Since or before when companies were founded of which a text speaks. */
export function foundingIn(text: string): { day: Day; side: 'since' | 'before' | undefined } | undefined {
  const found = text.match(
    /(\d{4}) ?年(?: ?(\d{1,2}) ?月)?(?: ?(\d{1,2}) ?日)?(以前|之前|前|起|以后|之后|后)?(?:新?成立|登记|设立|注册)/,
  )
  if (!found) return undefined
  const [, year, month = '1', day = '1', side] = found
  return {
    day: `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` as Day,
    side: side ? (side.endsWith('前') ? 'before' : 'since') : undefined,
  }
}
