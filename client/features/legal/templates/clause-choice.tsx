/*
 * Lets the user tick optional clauses for a contract. ListState takes care of the list's loading
 * and failure and calls the inner function once there are clauses. The ticked ids belong to the
 * parent: each tick builds a new array and sends it through onChange, and the boxes follow from
 * what comes back.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import type { ContractClause } from '#domain/legal/templates/template.ts'

interface ClauseChoiceProps {
  list: Asked<ContractClause[]>
  /**
   * Ids rather than clauses, so the selection doesn't depend on the list being loaded.
   */
  ticked: readonly string[]
  /** In the order in which they were ticked, as the contract will have them. */
  onChange: (ticked: readonly string[]) => void
}

/**
 * A tick appends and an untick removes, so the order is that of ticking and not of the list. With
 * ['c2'] ticked, ticking c1 gives ['c2', 'c1']; unticking c2 leaves ['c1'], and ticking it again
 * puts it last.
 */
export const ClauseChoice = ({ list, ticked, onChange }: ClauseChoiceProps) => (
  <fieldset className="min-w-0">
    <legend className="mb-2.5 text-muted-foreground text-xs">选择需要附加的条款（可选）</legend>
    <ListState list={list} what="合同条款" loading={<LoadingLine label="正在加载条款" />}>
      {(clauses) =>
        clauses.length === 0 ? (
          <p className="py-6 text-center text-muted-foreground text-sm">暂无可用条款，可直接跳过此步骤</p>
        ) : (
          <div className="grid gap-2">
            {clauses.map(({ id, name, risk_level, content }) => (
              <label
                key={id}
                htmlFor={`clause-${id}`}
                className="flex cursor-pointer gap-2.5 rounded-control-web border p-2.5 text-sm hover:bg-muted/50"
              >
                <Checkbox
                  id={`clause-${id}`}
                  aria-label={name}
                  className="mt-0.5"
                  checked={ticked.includes(id)}
                  onCheckedChange={(tick) => onChange(tick ? [...ticked, id] : ticked.filter((one) => one !== id))}
                />
                <span className="min-w-0">
                  <span className="flex items-center gap-2 font-medium">
                    {name}
                    {risk_level === 'high' && <ToneBadge tone="destructive">高风险</ToneBadge>}
                  </span>
                  <span className="line-clamp-2 text-muted-foreground text-xs">{content}</span>
                </span>
              </label>
            ))}
          </div>
        )
      }
    </ListState>
  </fieldset>
)
