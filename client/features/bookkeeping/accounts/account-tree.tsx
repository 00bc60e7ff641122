import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { type AccountNode, buildAccountTree } from '#domain/bookkeeping/account-tree.ts'
import { AccountTypes } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'

export const balanceDirectionLabel = (direction: string): string => (direction === 'debit' ? '借方' : '贷方')

interface AccountTreeProps {
  accounts: readonly Account[]
  selectedAccountId: string | null
  onAccountClick: (account: Account) => void
  onAddChildClick?: (account: Account) => void
}

export function AccountTree({ accounts, ...props }: AccountTreeProps) {
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set())
  const tree = buildAccountTree(accounts)
  const toggle = (id: string) => {
    const next = new Set(expanded)
    if (!next.delete(id)) next.add(id)
    setExpanded(next)
  }
  return AccountTypes.map(({ value, label }) => {
    const nodes = tree.filter(({ account_type }) => account_type === value)
    return (
      nodes.length > 0 && (
        <section key={value} aria-label={label} className="@container">
          <h3 className="sticky top-0 z-2 flex h-table-head items-center gap-2 border-b bg-sidebar px-table-cell-x font-semibold text-sm">
            {label}
            <span className="font-normal text-muted-foreground text-xs tabular-nums">{nodes.length} 个科目</span>
          </h3>
          <ul>
            {nodes.map((node) => (
              <AccountTreeNode key={node.id} node={node} depth={0} expanded={expanded} onToggle={toggle} {...props} />
            ))}
          </ul>
        </section>
      )
    )
  })
}

interface AccountTreeNodeProps extends Omit<AccountTreeProps, 'accounts'> {
  node: AccountNode
  /** In the tree that is shown, which a filter may have cut. */
  depth: number
  expanded: ReadonlySet<string>
  onToggle: (id: string) => void
}

function AccountTreeNode({ node, depth, expanded, onToggle, ...props }: AccountTreeNodeProps) {
  const { selectedAccountId, onAccountClick, onAddChildClick } = props
  const isExpanded = expanded.has(node.id)
  const hasChildren = node.children.length > 0
  return (
    <li>
      <div
        className={cn(
          'group flex min-h-table-row items-center border-b pr-2 transition-colors duration-micro hover:bg-muted/50 max-md:min-h-11',
          selectedAccountId === node.id && 'bg-accent',
          !node.is_active && 'opacity-60',
        )}
        style={{ paddingLeft: `${depth * 1.5 + 0.75}rem` }}
      >
        {hasChildren ? (
          <Button
            type="button"
            size="icon-sm"
            variant="ghost"
            className="-ml-1.5 size-6 text-muted-foreground max-md:-ml-3 max-md:size-11"
            aria-expanded={isExpanded}
            aria-label={`${isExpanded ? '收起' : '展开'} ${node.code} ${node.name}`}
            onClick={() => onToggle(node.id)}
          >
            <CaretRightIcon aria-hidden className={cn('transition-transform', isExpanded && 'rotate-90')} />
          </Button>
        ) : (
          <span className="w-4.5 shrink-0 max-md:w-8" />
        )}
        <button
          type="button"
          className="focus-ring flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-0.5 rounded-button py-1.5 text-left text-sm"
          onClick={() => onAccountClick(node)}
        >
          <span className="w-16 shrink-0 text-muted-foreground tabular-nums">{node.code}</span>
          <span className={cn('min-w-0 truncate @min-xl:w-64', !node.is_active && 'line-through')}>{node.name}</span>
          <span className="grid grid-cols-[2.5rem_2.5rem_2.5rem_auto] text-muted-foreground text-xs @max-xl:basis-full">
            <span>{node.is_system && '系统'}</span>
            <span>{balanceDirectionLabel(node.balance_direction)}</span>
            <span>{node.is_leaf && '末级'}</span>
            {!node.is_active && <span className="text-warning">已停用</span>}
          </span>
        </button>
        {onAddChildClick && (node.level || 1) < 3 && (
          <Button
            type="button"
            size="sm"
            variant="ghost"
            // Hidden only from a pointer that can hover.
            className="h-6 px-2 font-normal text-primary focus-visible:opacity-100 group-hover:opacity-100 max-md:h-11 pointer-fine:opacity-0"
            aria-label={`在 ${node.code} ${node.name} 下新增子科目`}
            onClick={() => onAddChildClick(node)}
          >
            <PlusIcon aria-hidden />
            子科目
          </Button>
        )}
      </div>
      {isExpanded && hasChildren && (
        <ul>
          {node.children.map((child) => (
            <AccountTreeNode key={child.id} node={child} depth={depth + 1} {...{ expanded, onToggle }} {...props} />
          ))}
        </ul>
      )}
    </li>
  )
}
