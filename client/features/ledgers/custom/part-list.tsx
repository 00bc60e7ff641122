import type { Icon } from '@phosphor-icons/react'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import type { ComponentProps, ReactNode } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type CustomLedgerDefinition, mostParts } from '#domain/ledgers/custom/definition.ts'

/** For whoever edits some part of a definition. */
export interface EditingProps {
  definition: CustomLedgerDefinition
  onChange: (definition: CustomLedgerDefinition) => void
}

interface PartListProps<Part> {
  title: string
  note?: string
  /** Says more to whoever rests on the title. */
  tip?: string
  parts: readonly Part[]
  onAdd: () => void
  children: (part: Part, place: number) => ReactNode
}

/** The metrics of a ledger, or its components, each with its fields. */
export const PartList = <Part,>({ title, note, tip, parts, onAdd, children }: PartListProps<Part>) => (
  <Card>
    <CardBar title={<h2 title={tip}>{title}</h2>} note={note}>
      <Button type="button" size="sm" variant="outline" disabled={parts.length >= mostParts} onClick={onAdd}>
        <PlusIcon aria-hidden />
        {`添加${title}`}
      </Button>
    </CardBar>
    <ul className="@container divide-y">
      {parts.map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: ids can repeat, and change while they are typed
        <li key={place} className="grid gap-1.5 py-1.5 pr-2 pl-table-cell-x">
          {children(part, place)}
        </li>
      ))}
    </ul>
  </Card>
)

interface PartActionProps extends Pick<ComponentProps<'button'>, 'disabled' | 'onClick'> {
  icon: Icon
  label: string
}

export const PartAction = ({ icon: Mark, label, ...button }: PartActionProps) => (
  <Button type="button" size="icon" variant="ghost" aria-label={label} {...button}>
    <Mark aria-hidden />
  </Button>
)
