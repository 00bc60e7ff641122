/*
 * Draws one risk item as a list row: the quoted clause on the left, reason and suggestion in the
 * middle, the level on the right. The level shown is the override if there is one, else the item's
 * own, and it decides colour, icon and whether reason and suggestion appear. The card keeps no
 * state: a new choice goes out through onLevel and comes back as override.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { WarningOctagonIcon } from '@phosphor-icons/react/WarningOctagon'
import { Choice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import { ReviewClauseTypeLabels, type RiskLevel, RiskLevelLabels } from '#domain/legal/review/catalogues.ts'
import type { RiskItem } from '#domain/legal/review/records.ts'
import { labelOf, optionsOf } from '#domain/options.ts'

/**
 * Needs an entry for each risk level, because the card looks its level up here without a fallback.
 * The class names are written out in full, as Tailwind finds classes by scanning the source text
 * and would miss ones put together at run time.
 */
const looks = {
  red: { edge: 'bg-destructive', text: 'text-destructive', Icon: WarningOctagonIcon },
  yellow: { edge: 'bg-warning', text: 'text-warning', Icon: WarningIcon },
  green: { edge: 'bg-success', text: 'text-success', Icon: CheckCircleIcon },
} as const

/**
 * Built once for the module, since the choices are the same for all cards.
 */
const options = optionsOf(RiskLevelLabels)

interface RiskItemCardProps {
  item: RiskItem
  isEditable: boolean
  /** What somebody has set in place of the item's own level. */
  override: RiskLevel | undefined
  /**
   * Reports any choice, also one equal to the item's own level; the parent decides whether that
   * counts as a change.
   */
  onLevel: (level: RiskLevel) => void
}

/** The clause as it stands, beside what is wrong with it and how to mend it. */
export function RiskItemCard({ item, isEditable, override, onLevel }: RiskItemCardProps) {
  // With item.level yellow and override red, the whole row turns red and is marked as adjusted.
  // Setting a yellow item to green hides its reason and suggestion, and going back to yellow shows
  // them again, for the item itself is never altered.
  const level = override ?? item.level
  const { edge, text, Icon } = looks[level]
  // Also names the level choice for screen readers, which would otherwise meet a row of identical
  // controls.
  const clause = labelOf(ReviewClauseTypeLabels, item.clause_type)
  return (
    <li className="relative flex gap-x-3 gap-y-2 border-b px-table-cell-x py-2.5 text-sm @max-2xl:flex-col">
      <span aria-hidden className={cn('absolute inset-y-0 left-0 w-0.75', edge)} />
      <div className="w-88 shrink-0 @max-2xl:w-full">
        <p className="flex items-center gap-1.5 font-medium @max-2xl:pr-24">
          <Icon aria-hidden className={cn('size-4 shrink-0', text)} />
          {clause}
          <span className="font-normal text-muted-foreground text-xs">{item.place}</span>
          {override && <span className="font-normal text-primary text-xs">已调整</span>}
        </p>
        <blockquote className="mt-1.5 rounded-control-web bg-muted/70 px-2.5 py-1.5" title={item.content}>
          <span className="line-clamp-3 break-words">{item.content}</span>
        </blockquote>
      </div>
      <dl className="grid min-w-0 flex-1 grid-cols-[auto_minmax(0,1fr)] content-start gap-x-1 gap-y-1">
        {level !== 'green' && (
          <>
            <dt className={cn('font-medium', text)}>风险：</dt>
            <dd className="break-words">{item.reason}</dd>
            <dt className="font-medium text-primary">建议：</dt>
            <dd className="break-words">{item.suggestion}</dd>
          </>
        )}
      </dl>
      <div className="shrink-0 @max-2xl:absolute @max-2xl:top-2 @max-2xl:right-2">
        {isEditable ? (
          <Choice
            label={`${clause}的风险等级`}
            value={level}
            options={options}
            onChange={onLevel}
            className={cn('-mt-1 h-7 w-22 border-transparent bg-transparent px-1.5 text-xs hover:bg-accent', text)}
          />
        ) : (
          <span className={cn('text-xs', text)}>{RiskLevelLabels[level]}</span>
        )}
      </div>
    </li>
  )
}
