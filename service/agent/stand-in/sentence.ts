import type { Day } from '#domain/dates.ts'
import { asTyped } from './simplified.ts'
import { spanAhead } from './spoken-ahead.ts'
import { type Span, spansIn } from './spoken-days.ts'

/** Words that ask, are polite or hold a sentence together: an answer is right without them. */
const fillers =
  /[先再](?=[看查算])|麻烦|请问?|帮[我忙]?|给我|告诉我?|我[要想]|想?知道|列出来?|显示|打开|查[询看清]?一?下?|看看?一?下?|[有是]?哪[些张笔几]?|有没有|多少钱?|多大|几[张笔个条项位名]?人?|花[了掉]?|用[了掉]|什么|怎么样|如何|是否|是不是|了没有?|我们?的?|咱们?|公司|本企业|现在|目前|当前|最近|还[有剩]?|剩下?|全部|所有|一共|总共|共|合计|情况|清单|列表|一[下共]|上(?!海)|中(?!国)|[都也就把被和与跟在有是的了吗呢吧啊呀没里内个为到从]/g

/** Who asks how, or whether something may be, names nothing by these words. */
const noName = /对账|核销|结清|开一?张|开具|怎么|怎样|如何|为什么|可以|能不能|能否|应该|需要|必须|提交|生成|办$/

/** Every figure, sign and word of a sentence is made something of, or it is left, to be asked about. */
export class Sentence {
  #rest: string
  #unread: readonly string[] | undefined
  /** What was left went into a search, whatever it says. */
  hasGuessed = false

  /** In half-width signs and simplified characters, with amounts in the currency of the books. */
  constructor(
    readonly text: string,
    readonly today: Day,
    /** The same as it was typed. */
    readonly typed = text,
  ) {
    this.#rest = text
  }

  /** What stands there of these words; it counts as understood from now on. */
  take(words: RegExp): string | undefined {
    const [found] = words.exec(this.#rest) ?? []
    if (found) this.#rest = this.#rest.replace(found, '\0')
    return found
  }

  has(words: RegExp): boolean {
    return this.take(words) !== undefined
  }

  /** Of the times that the sentence names the one stretch that fits; "11月1日到11月30日" is one. */
  #span(units: readonly Span['unit'][]): Pick<Span, 'start' | 'end' | 'unit'> | undefined {
    const spans = spansIn(this.#rest, this.today).filter(({ unit }) => units.includes(unit))
    const [first, second] = spans
    if (!first) return undefined
    this.take(literally(first.text))
    if (!second || !this.has(new RegExp(`(?<=\\0\\s*)(?:到|至|-|~)\\s*${literally(second.text).source}`))) return first
    return { start: first.start, end: second.end, unit: first.unit }
  }

  /** The first and the last day that are meant. */
  days(): { start_date?: Day; end_date?: Day } {
    const span = this.#span(['day', 'week', 'month', 'quarter', 'year'])
    return span ? { start_date: span.start, end_date: span.end } : {}
  }

  /** The same for days ahead: "3月" is the next March. */
  daysAhead(): { start_date?: Day; end_date?: Day } {
    const span = spanAhead(this.#rest, this.today)
    if (!span) return this.days()
    this.take(literally(span.text))
    return { start_date: span.start, end_date: span.end }
  }

  /** The month, quarter or year of a report, as 2026-01, 2026-Q1 or 2026. */
  period(): string | undefined {
    const span = this.#span(['month', 'quarter', 'year'])
    if (!span) return undefined
    const [year, month] = span.start.split('-')
    return (
      { month: `${year}-${month}`, quarter: `${year}-Q${Math.ceil(Number(month) / 3)}` }[span.unit as string] ?? year
    )
  }

  year(): number | undefined {
    const span = this.#span(['year'])
    return span && Number(span.start.slice(0, 4))
  }

  /** What nobody has made anything of yet, without the words that say nothing. */
  get left(): readonly string[] {
    if (this.#unread) return this.#unread
    return this.#rest
      .split(/[\0,。?!;、:()“”"]+/)
      .filter((stretch) => /[\p{L}\p{N}]/u.test(stretch.replace(fillers, '')))
      .map(withoutEdges)
  }

  /** "还没确认" asks for nothing to be done, though an answer may leave out the word. */
  get denied(): readonly string[] {
    return this.#unread ? [] : (this.#rest.match(/还?没有?(?!.*的.)/g) ?? [])
  }

  /** A single name that is left, by which to search: "星河贸易" of its invoices. */
  name(): string | undefined {
    const [name = '', ...others] = this.left
    if (others.length > 0 || !/^[^\d\s]{2,30}$/.test(name) || noName.test(name)) return undefined
    this.#rest = ''
    this.hasGuessed = true
    return asTyped(name, this.typed)
  }

  /** All of it went into something, except for these stretches. */
  takeAllBut(unread: readonly string[]): void {
    this.#unread = unread
  }

  /** The name that somebody asks about is whatever else is said. */
  rest(): string {
    const name = this.left.join(' ')
    this.#rest = ''
    this.hasGuessed ||= name !== ''
    return name
  }
}

/** "还没入账的" is named as "没入账". */
function withoutEdges(stretch: string): string {
  const kept = stretch.replace(fillers, (filler) => '\0'.repeat(filler.length))
  const [before = '', after = ''] = [/^\0*/, /\0*$/].map((edge) => edge.exec(kept)?.[0] ?? '')
  return stretch.slice(before.length, stretch.length - after.length).trim()
}

const literally = (text: string): RegExp => new RegExp(text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))

export const isQuery = (text: string): boolean =>
  /多少|余额|查|哪|谁|吗|\?|是否|([^不])不\1|有没有|了没|怎么|怎样|如何|为何|什么/.test(text)
