/*
 * Reads the help texts from the assets folder and picks the one that best answers a question.
 * helpFor breaks the question into pairs of signs, scores pages by the share of pairs they
 * contain, and gives back the best page with the sections that fit.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type HelpText, helpTextIn } from '#domain/help.ts'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'

const folder = fileURLToPath(new URL('../../assets/help', import.meta.url))

/**
 * Filled at the first call and kept while the process runs, so a changed file shows after a
 * restart.
 */
let pages: readonly HelpText[] | undefined
export const helpPages = (): readonly HelpText[] => {
  pages ??= readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.md'))
    .map((file) => helpTextIn(file, readFileSync(join(folder, file), 'utf8')))
  return pages
}

/** Two signs in a row tell Chinese texts apart: "新增", "增科", "科目". */
const pairsOf = (text: string): string[] => {
  const plain = text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')
  return [...new Set([...plain].slice(1).map((sign, place) => `${plain[place]}${sign}`))]
}

interface Section {
  title: string
  text: string
}

/**
 * Splitting in front of a heading keeps it with its text. What stands before the first heading
 * becomes the opening section, with its first line as title.
 */
const sectionsOf = ({ text }: HelpText): Section[] =>
  text.split(/^(?=#{1,3} )/m).map((section) => {
    const [heading = '', ...lines] = section.split('\n')
    return { title: heading.replace(/^#+ /, ''), text: lines.join('\n').trim() }
  })

const shortPage = 600

export interface Help {
  page: HelpText
  sections: Section[]
}

/** The page that says how something is done, with its part about it; nothing where none speaks of most of it. */
export function helpFor(question: string, jurisdiction?: JurisdictionCode): Help | undefined {
  // A question of fewer than two signs has no pairs. Its shares are then 0 / 0, which is NaN and
  // fails the test against 0.5, so nothing is found.
  const wanted = pairsOf(question)
  const shareOf = (text: string): number =>
    wanted.filter((pair) => text.toLowerCase().includes(pair)).length / wanted.length
  const ranked = helpPages()
    .filter(({ regions }) => !jurisdiction || regions.includes(jurisdiction))
    .map((page) => {
      const headings = sectionsOf(page).map(({ title }) => title)
      const [name, about] = [`${page.title} ${headings.join(' ')}`, `${page.keywords.join(' ')} ${page.description}`]
      // The title is also part of name, so what matches there weighs at least 4 + 3 = 7, against 1
      // for the text.
      const score = 4 * shareOf(page.title) + 3 * shareOf(name) + 2 * shareOf(about) + shareOf(page.text)
      return { page, score, share: shareOf(`${name} ${about} ${page.text}`) }
    })
    .filter(({ share }) => share > 0.5)
    .sort((one, other) => other.score - one.score)
  const [best] = ranked
  if (!best) return undefined
  const sections = sectionsOf(best.page)
  if (best.page.text.length <= shortPage) return { page: best.page, sections }
  const [opening, ...others] = sections
  const scoreOf = ({ title, text }: Section): number => shareOf(title) + shareOf(text) / 2
  // The opening stays whatever its score. Of the others the best one joins it, with a heading
  // worth twice the text.
  const [fitting] = others.sort((one, other) => scoreOf(other) - scoreOf(one))
  return { page: best.page, sections: [opening, fitting].filter((section) => section !== undefined) }
}
