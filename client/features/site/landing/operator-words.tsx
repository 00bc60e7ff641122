/*
 * Draws the two sections that an operator fills in: a row of customer names and a grid of
 * testimonials. Either one disappears when its list is empty, and the row also when it is switched
 * off. If the row has no label, no label is shown, but the section is still announced as 客户.
 */
import { StarIcon } from '@phosphor-icons/react/Star'
import { cn } from '#client/ui/cn.ts'
import type { LandingTestimonials, LandingTrustBar } from '#domain/admin/content/landing.ts'
import { SiteSection, siteWidth } from '../site-frame.tsx'

/** Who uses the product already, as the operator names them. */
export const TrustBar = ({ enabled, label, companies }: LandingTrustBar) =>
  enabled &&
  companies.length > 0 && (
    <section aria-label={label || '客户'} className="border-t py-5">
      <div className={cn(siteWidth, 'flex flex-wrap items-baseline gap-x-8 gap-y-2 text-sm')}>
        {label && <p className="text-muted-foreground">{label}</p>}
        <ul className="contents">
          {companies.map((name) => (
            <li key={name} className="font-semibold">
              {name}
            </li>
          ))}
        </ul>
      </div>
    </section>
  )

/**
 * A rating of 4 draws four stars, which are hidden from screen readers in favour of the label '4
 * 星'. Phosphor's duotone weight has a faint layer, and full opacity on the paths makes the stars
 * solid. An empty name or company is filtered out, so no dot is left dangling. Line breaks in the
 * quotation are kept.
 */
export const Testimonials = ({ items }: LandingTestimonials) =>
  items.length > 0 && (
    <SiteSection title="客户怎么说">
      <div className="grid gap-x-8 gap-y-8 md:grid-cols-2">
        {items.map(({ name, company, content, rating }) => (
          <figure key={name + content} className="grid content-start gap-3 border-foreground/80 border-t pt-4">
            <p role="img" aria-label={`${rating} 星`} className="flex gap-0.5 text-warning">
              {Array.from({ length: rating }, (_, star) => (
                <StarIcon key={String(star)} aria-hidden weight="duotone" className="[&_path]:opacity-100" />
              ))}
            </p>
            <blockquote className="whitespace-pre-line text-pretty text-base leading-relaxed">{content}</blockquote>
            <figcaption className="text-muted-foreground text-sm">
              {[name, company].filter(Boolean).join(' · ')}
            </figcaption>
          </figure>
        ))}
      </div>
    </SiteSection>
  )
