/*
 * Searches the help texts of one site and ranks what fits. The queries for published rows also
 * serve the pages that list them, so both see the same rows. findHelp brings these rows and the
 * built help pages into one shape, with more for words that count but aren't shown, and rank then
 * scores, filters and cuts the list.
 */
import { and, asc, desc, eq } from 'drizzle-orm'
import type { HelpSite } from '#domain/admin/content/help.ts'
import { isWebAddress } from '#domain/admin/content/typed.ts'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import type { Db } from '../core/database/database.ts'
import { helpPages } from './pages.ts'
import { docArticles, helpFaqs, helpGuides } from './tables.ts'

const jurisdictions: Record<HelpSite, JurisdictionCode> = { main: 'CN', hk: 'HK', mo: 'MO', us: 'US' }

const isPublished = (table: typeof helpFaqs | typeof helpGuides, site: HelpSite) =>
  and(eq(table.siteKey, site), eq(table.isPublished, true))

/** What operators have published for the readers of a site, in the order in which it is shown. */
export const publishedFaqs = (db: Db, site: HelpSite) =>
  db
    .select()
    .from(helpFaqs)
    .where(isPublished(helpFaqs, site))
    .orderBy(desc(helpFaqs.isPopular), asc(helpFaqs.sortOrder), asc(helpFaqs.id))

export const publishedGuides = (db: Db, site: HelpSite) =>
  db
    .select()
    .from(helpGuides)
    .where(isPublished(helpGuides, site))
    .orderBy(asc(helpGuides.sortOrder), asc(helpGuides.id))

export const publishedLinks = (db: Db) =>
  db
    .select()
    .from(docArticles)
    .where(eq(docArticles.isPublished, true))
    .orderBy(asc(docArticles.sortOrder), asc(docArticles.id))

export interface Found {
  title: string
  text: string
  href: string
}
interface Text extends Found {
  /** Found by, but not shown. */
  more: string
}

/**
 * NFKC turns full-width letters and digits into plain ones, so ＶＡＴ and vat meet.
 */
const plain = (text: string) => text.normalize('NFKC').toLowerCase().replace(/\s+/g, ' ')

/** Words as they are, and Chinese, which has no gaps between them, in pairs of signs. */
const piecesOf = (text: string): string[] =>
  (text.match(/\p{Script=Han}+|[^\s\p{P}\p{Script=Han}]+/gu) ?? []).flatMap((run) =>
    /\p{Script=Han}/u.test(run) && run.length > 2
      ? [...run].slice(1).map((sign, place) => `${run[place]}${sign}`)
      : run,
  )

const mostFound = 30

function rank(texts: Text[], words: string): Found[] {
  const wanted = plain(words).trim()
  const pieces = [...new Set(piecesOf(wanted))]
  // Words of nothing but punctuation or spaces leave no pieces, and the share below would divide
  // by zero.
  if (pieces.length === 0) return []
  const shareIn = (text: string) => pieces.filter((piece) => text.includes(piece)).length / pieces.length
  return texts
    .map(({ more, ...found }) => {
      const [title, all] = [plain(found.title), plain(`${found.title} ${found.text} ${more}`)]
      // For 打印凭证封面 the pieces are 打印, 印凭, 凭证, 证封 and 封面. A question titled 怎么打印凭证封面？ whose answer
      // has none of them scores 4 + 3 + 0 + 1 = 8.
      const score = (title.includes(wanted) ? 4 : 0) + 3 * shareIn(title) + shareIn(plain(found.text)) + shareIn(all)
      // The share is taken over title, text and more together, and has to be above a half: 2 of 4
      // pieces aren't enough, 3 of 5 are.
      return { found, score, share: shareIn(all) }
    })
    .filter(({ share }) => share > 0.5)
    .sort((one, other) => other.score - one.score)
    .slice(0, mostFound)
    .map(({ found }) => found)
}

/** Looks through the built texts and what operators have published. */
export async function findHelp(db: Db, words: string, site: HelpSite): Promise<Found[]> {
  const built = helpPages()
    .filter(({ regions }) => regions.includes(jurisdictions[site]))
    .map(({ title, description, path, keywords, text }) => ({
      title,
      text: description,
      href: `${path}?site=${site}`,
      more: `${keywords.join(' ')} ${text}`,
    }))
  const faqs = (await publishedFaqs(db, site)).map(({ id, question, answer, category }) => ({
    title: question,
    text: answer,
    href: `/reference/faq.html?site=${site}&open=${id}#faq-${id}`,
    more: category,
  }))
  // A guide without a web address leads to the section of guides on the reader's own site.
  const guides = (await publishedGuides(db, site)).map(({ title, description, url, category }) => ({
    title,
    text: description,
    href: isWebAddress(url) ? url : `/guides/index.html?site=${site}#tutorials`,
    more: category,
  }))
  const links = (await publishedLinks(db)).map(({ title, summary, url, category, tags }) => ({
    title,
    text: summary,
    href: isWebAddress(url) ? url : `/guides/index.html?site=${site}#links`,
    more: [category, ...tags].join(' '),
  }))
  // Sorting is stable, so with equal scores questions come before guides, built pages and links,
  // in that order.
  return rank([...faqs, ...guides, ...built, ...links], words)
}
