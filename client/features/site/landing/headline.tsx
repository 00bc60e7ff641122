import { DefaultLandingHero } from '#domain/site/front-page.ts'

const inOneLine = (text: string, between: string) => text.replaceAll('\\n', between)

/** On a phone a line ends between these, and not within the name of a tax. */
const phrasesIn = (line: string) => line.split(/(?<=，)|(?=利得|所得[补補]充)/)

/** Operators write the two characters `\n` for a line break. */
export const Lines = ({ text }: { text: string }) =>
  text.split('\\n').map((line, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: lines have no other name
    <span key={place} className="md:block">
      {phrasesIn(line).map((phrase, part) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: nor have their parts
        <span key={part} className="max-md:inline-block">
          {phrase}
        </span>
      ))}
    </span>
  ))

/** The page's own, in pieces that no line's end tears apart. */
const OwnHeadline = () => (
  <span aria-hidden>
    <span className="inline-block whitespace-nowrap">
      <span className="text-primary">财法务一体化智能管理</span>，
    </span>
    <span className="inline-block whitespace-nowrap">让经营风险与资金流</span>
    <span className="inline-block whitespace-nowrap">一目了然</span>
  </span>
)

export function Headline({ text }: { text: string | undefined }) {
  const own = inOneLine(DefaultLandingHero.headline, '')
  const isOwn = text === undefined || inOneLine(text, '') === own
  return (
    <h1
      aria-label={isOwn ? own : inOneLine(text, ' ')}
      className="min-h-[2lh] text-balance font-semibold text-[1.75rem] leading-[1.3] tracking-tight md:break-keep md:text-[2.375rem] md:leading-[1.2] xl:text-[2.875rem]"
    >
      {isOwn ? <OwnHeadline /> : <Lines text={text} />}
    </h1>
  )
}
