/** What people ask with, whatever they ask about: a hit on these words alone says nothing. */
const everyday = new RegExp(
  [
    '请问|你好|您好|谢谢|麻烦|帮我|告诉|想知道|想问|咨询|了解',
    '什么|怎么样|怎么办|怎么|怎样|如何|为什么|为何|哪些|哪个|哪里|哪种|是否|能否|可否|多少|多久|几个|几年|几天',
    '可不可以|能不能|要不要|会不会|是不是|有没有|可以|能够|应该|应当|需要|必须|一定|允许|不能|不得|不用|没有',
    '我们|你们|他们|她们|自己|对方|别人|人家|现在|目前|最近|今年|明年|去年|以后|以前|之后|之前|时候|已经|还是',
    '或者|如果|因为|所以|但是|而且|一个|一下|这个|那个|这种|这样|提前|意思|问题|情况|要求|处理|办理|注意|签订|约定',
    '公司|企业|单位|员工|职工|人员|个人|老板|办公室|规定|法律|法规|合法|违法|有效|最长|最多|最低|最高|最少|比例|标准|金额|不?合格',
  ].join('|'),
  'g',
)
/** Single signs that hold a sentence together. */
const glue =
  /[的了吗呢吧啊呀么嘛把被给和与及或在是有会能要就都也还很太更最让请我你他她它这那哪谁其没完过做想说来去上下里写算]/g

const plainly = (text: string): string => text.normalize('NFKC').toLowerCase()

/** Pairs of neighbouring Chinese characters, and other words whole, as far as the index takes them. */
function pairsOf(text: string): Set<string> {
  const pairs = (text.match(/\p{Script=Han}{2,}/gu) ?? []).flatMap((stretch) =>
    Array.from({ length: stretch.length - 1 }, (_, place) => stretch.slice(place, place + 2)),
  )
  return new Set([...(text.match(/[a-z0-9][a-z0-9+.%]{0,99}/g) ?? []), ...pairs])
}

/** What a text is searched by, and found by. */
export const tellingPairs = (text: string): Set<string> =>
  pairsOf(plainly(text).replace(everyday, ' ').replace(glue, ' '))

const blanked = (word: string): string => ' '.repeat(word.length)
const stretches = /\p{Script=Han}+|[^\p{Script=Han}\s\p{P}\p{S}][^\p{Script=Han}\s，。；：？！、]*/gu

/** What is left of a text by somebody unknown when only everyday words stay, and those of which the library speaks. */
export function inKnownWords(text: string, isKnown: (pair: string) => boolean): string {
  const signs = text.split('')
  for (const { 0: stretch, index } of text.replace(everyday, blanked).replace(glue, blanked).matchAll(stretches)) {
    if (isKnown(stretch.toLowerCase())) continue
    const isPair = (place: number) => isKnown(stretch.slice(Math.max(place, 0), place + 2))
    for (let place = 0; place < stretch.length; place++) {
      if (!isPair(place - 1) && !isPair(place)) signs[index + place] = '…'
    }
  }
  return signs.join('').replace(/…[…\s]*…/g, '…')
}

/** A question of hardly any subject rests on what was said before. */
export const namesNoSubject = (question: string): boolean => tellingPairs(question).size < 2

/** What nobody says who only tells a story. */
const asking =
  /什么|怎么|怎样|如何|为何|多久|多少|多长|几倍|几个月|哪|谁|是否|能否|可否|有没有|(\p{Script=Han})不\1|[吗呢？?]/u

const mostQuestions = 5

/** A message's single questions, each with what was told before it: "试用期多久，加班费怎么算？" holds two. */
export function questionsIn(message: string): string[] {
  const pieces = message.split(/(?<=[，。；？！,;?!\n])|(?=以及|还有|另外|和)/)
  const questions: string[] = []
  let told = ''
  for (const piece of pieces) {
    told += piece
    if (!asking.test(piece) || questions.length === mostQuestions) continue
    questions.push(told)
    told = ''
  }
  const last = questions.pop() ?? ''
  return [...questions, last + told].map((question) =>
    question.replace(/^(?:以及|还有|另外|和)|(?<![，。；？！,;?!\s])[，。；？！,;?!\s]+$/g, ''),
  )
}

/** Whether a text speaks of all that a question names. */
export const speaksOf = (text: string, question: string): boolean =>
  [...tellingPairs(question)].every((pair) => plainly(text).includes(pair))

export interface Searched {
  question: string
  /** Also what people call it otherwise. */
  tags: readonly string[]
  answer: string
  /** The place whose law it is. */
  jurisdiction: string | null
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
export function namesAllOf(question: string, { question: asked, tags, answer, jurisdiction }: Searched): boolean {
  const text = [asked, ...tags, answer, jurisdiction].join(' ')
  return (question.match(ownRules) ?? []).every((name) => text.includes(name))
}

export interface Hit<Item> {
  item: Item
  /** From 0 to 1: how much of the question the item speaks about. */
  share: number
}

/** A pair that no item has may be two words that only meet. */
const unknown = 2.5
const enough = 0.35
const nearlyAll = 0.8

interface Known<Item> {
  item: Item
  /** As it is worded. */
  wording: Set<string>
  subjects: Set<string>
  told: Set<string>
}

/** Everything that could have been found, where only the likely items are at hand. */
export interface Library {
  size: number
  /** How many items hold each pair of characters of the question. */
  holding: ReadonlyMap<string, number>
}

/**
 * The items that speak of what is asked, the best first. People tell a story before they ask, so one clause that is met
 * is enough.
 */
export function hitsOf<Item extends Searched>(
  question: string,
  items: readonly Item[],
  library?: Library,
): Hit<Item>[] {
  const known = items.map((item): Known<Item> => {
    const subject = [item.question, ...item.tags].join(' ')
    return {
      item,
      wording: pairsOf(plainly(subject)),
      subjects: tellingPairs(subject),
      told: tellingPairs(item.answer),
    }
  })
  const clauses = question.split(/[，。；：？！,;:?!\n]+/)
  const best = new Map<Item, number>()
  for (const part of new Set([question, ...clauses])) {
    // A single word that is met says much where nothing else was asked, and nothing in the middle of a story.
    const least = part === question || clauses.filter(Boolean).length === 1 ? nearlyAll : Number.POSITIVE_INFINITY
    for (const { item, share } of sharesOf(part, known, least, library)) {
      if (namesAllOf(part, item)) best.set(item, Math.max(share, best.get(item) ?? 0))
    }
  }
  const asked = pairsOf(plainly(question))
  // Of items on the same subject, the one that asks in the same words.
  const rankOf = ({ item, wording }: Known<Item>) =>
    (best.get(item) ?? 0) + [...asked].filter((pair) => wording.has(pair)).length / asked.size
  return known
    .filter(({ item }) => best.has(item))
    .sort((one, other) => rankOf(other) - rankOf(one))
    .map(({ item }) => ({ item, share: best.get(item) ?? 0 }))
}

/** A single word that so many items speak of names no subject: "合同", "工资". */
const common = 0.08

/** Of the pairs that question and item share, each counts the more, the fewer items have it. */
function sharesOf<Item>(
  question: string,
  known: readonly Known<Item>[],
  leastOfOne: number,
  library?: Library,
): Hit<Item>[] {
  const asked = [...tellingPairs(question)]
  const size = library?.size ?? known.length
  const holdingOf = (pair: string) =>
    library?.holding.get(pair) ?? known.filter(({ subjects, told }) => subjects.has(pair) || told.has(pair)).length
  const [only, another] = asked
  if (only && !another && holdingOf(only) > Math.max(3, size * common)) return []
  const weights = new Map(
    asked.map((pair) => {
      const holding = holdingOf(pair)
      return [pair, holding > 0 ? Math.log(1 + size / holding) : unknown]
    }),
  )
  const weigh = (pairs: readonly string[]) => pairs.reduce((sum, pair) => sum + (weights.get(pair) ?? 0), 0)
  const all = weigh(asked)
  return known.flatMap(({ item, subjects, told }) => {
    const inSubject = asked.filter((pair) => subjects.has(pair))
    const inAnswer = asked.filter((pair) => !subjects.has(pair) && told.has(pair))
    const share = (weigh(inSubject) + weigh(inAnswer) / 3) / all
    const least = inSubject.length + inAnswer.length > 1 ? enough : leastOfOne
    return inSubject.length > 0 && share >= least ? [{ item, share }] : []
  })
}
