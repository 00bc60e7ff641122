/*
 * Draws a card that explains the tax rules of a period and leaves the wording to its caller.
 * ListState stands in until the policies are there; then sectionsOf and basisOf turn the same
 * array into the sections and the references named below them.
 */
import { InfoIcon } from '@phosphor-icons/react/Info'
import type { ReactNode } from 'react'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { TaxPolicy } from '#domain/tax/api.ts'

/**
 * Titles serve as keys within a card and notes as keys within a section, so neither may repeat
 * there. Lines are keyed by position and may hold markup.
 */
export interface PolicySection {
  title: string
  lines: readonly ReactNode[]
  notes?: readonly string[]
}

export interface PolicyCardProps {
  title: string
  /** The period that is chosen now. */
  shown: string
  /**
   * The answer or the state of asking for it; the sections are built only from loaded policies.
   */
  list: Asked<{ policies: TaxPolicy[] }>
  /** As high as the sections, so that nothing moves when they come. */
  height: string
  sectionsOf: (policies: readonly TaxPolicy[]) => readonly PolicySection[]
  /** The rules whose documents are named below. */
  basisOf: (policies: readonly TaxPolicy[]) => readonly TaxPolicy[]
}

/** Explains by which rules a period is taxed. */
export const PolicyCard = ({ title, shown, list, height, sectionsOf, basisOf }: PolicyCardProps) => (
  <Card role="region" aria-label={title}>
    <CardBar
      title={
        <span className="flex items-center gap-1.5">
          <InfoIcon aria-hidden className="size-icon text-muted-foreground" />
          {title}
        </span>
      }
      note={`${shown}适用政策`}
    />
    <ListState list={list} what="税务政策" loading={<LoadingIndicator className={height} />}>
      {({ policies }) => <PolicySections sections={sectionsOf(policies)} basis={basisOf(policies)} />}
    </ListState>
  </Card>
)

interface PolicySectionsProps {
  sections: readonly PolicySection[]
  basis: readonly TaxPolicy[]
}

/**
 * References are gathered in a Set, so policies that rest on the same document name it once, in
 * the order of first appearance. Notes that are left out count as an empty list.
 */
const PolicySections = ({ sections, basis }: PolicySectionsProps) => (
  <div className="grid gap-3 p-3 text-sm">
    {sections.map(({ title, lines, notes = [] }) => (
      <section key={title} className="grid gap-1">
        <h3 className="font-medium">{title}</h3>
        <ul className="grid gap-0.5">
          {lines.map((line, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change places
            <li key={place}>{line}</li>
          ))}
        </ul>
        {notes.map((note) => (
          <p key={note} className="text-muted-foreground text-xs">
            {note}
          </p>
        ))}
      </section>
    ))}
    <p className="border-t pt-2 text-muted-foreground text-xs">
      依据：{[...new Set(basis.map(({ policy_reference: law }) => law))].join('、')}
    </p>
  </div>
)
