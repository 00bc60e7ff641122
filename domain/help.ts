import type { JurisdictionCode } from './jurisdictions/index.ts'

/** A page of the help centre as its file tells it. */
export interface HelpText {
  /** Where the page stands in the help centre. */
  path: string
  title: string
  description: string
  keywords: string[]
  regions: JurisdictionCode[]
  /** As Markdown. */
  text: string
}

/** `file` is its path below the folder of texts. */
export function helpTextIn(file: string, content: string): HelpText {
  const [, head = '', text = ''] = /^---\n(.+?)\n---\n(.+)$/s.exec(content) ?? []
  const field = (name: string) => new RegExp(`^${name}: (.+)$`, 'm').exec(head)?.[1] ?? ''
  const title = /^# (.+)$/m.exec(text)?.[1]
  if (!title || !field('description') || !field('regions'))
    throw new Error(`${file} lacks its title, description or regions`)
  return {
    path: `/${file.replaceAll('\\', '/').replace(/md$/, 'html')}`,
    title,
    description: field('description'),
    keywords: field('keywords').split(', ').slice(0, 16),
    regions: field('regions').split(' ') as JurisdictionCode[],
    text: text.trim(),
  }
}
