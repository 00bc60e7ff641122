import { cn } from '#client/ui/cn.ts'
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

/** What isn't to be torn apart at the end of a line. Its first ten characters stand out. */
const phrases = ['财法务一体化智能管理，', '让经营风险与资金流', '一目了然']
const lookAt = (place: number) => (place < 10 ? 'text-primary' : '')
const entrance =
  'inline-block transition-[translate,opacity] duration-550 ease-[cubic-bezier(0.22,1,0.36,1)] starting:translate-y-6.5 starting:opacity-0'

function Letters({ isStill }: { isStill: boolean }) {
  let turn = 0
  return phrases.map((phrase) => (
    <span key={phrase} aria-hidden className="inline-block whitespace-nowrap">
      {[...phrase].map((letter) => {
        const place = turn++
        const delay = isStill ? {} : { style: { transitionDelay: `${0.15 + 0.04 * place}s` } }
        return (
          <span key={place} {...delay} className={cn(lookAt(place), !isStill && entrance)}>
            {letter}
          </span>
        )
      })}
    </span>
  ))
}

/** The page's own headline is written letter by letter, unless another one has arrived before it is through. */
export function Headline({ text, isStill }: { text: string | undefined; isStill: boolean }) {
  const own = inOneLine(DefaultLandingHero.headline, '')
  const isOwn = text === undefined || inOneLine(text, '') === own
  return (
    <h1
      aria-label={isOwn ? own : inOneLine(text, ' ')}
      className="min-h-[2lh] text-balance font-semibold text-[1.75rem] leading-[1.3] tracking-tight md:break-keep md:text-[2.375rem] md:leading-[1.2] xl:text-[2.875rem]"
    >
      {isOwn ? <Letters isStill={isStill} /> : <Lines text={text} />}
    </h1>
  )
}
