import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { BankLineStatusLabels } from '#domain/banking/labels.ts'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import type { BankLineActs } from './bank-line-sheet.tsx'
import type { BankLineTexts } from './bank-line-texts.ts'
import { SignedAmount } from './signed-amount.tsx'

interface BankLineTableProps extends BankLineActs {
  list: Asked<readonly BankTransaction[]>
  texts: BankLineTexts
  onOpen: (id: string) => void
  /** In place of the praise for having matched them all. */
  empty?: string | false
}

export const BankLineTable = ({ list, texts, onOpen, onMatch, empty }: BankLineTableProps) => (
  <DataTable
    label="待匹配流水"
    list={list}
    columns={columnsWith(texts)}
    keyOf={({ id }) => id}
    onOpen={({ id }) => onOpen(id)}
    actions={onMatch && ((line) => line.status === 'unmatched' && <MatchButton line={line} onMatch={onMatch} />)}
    actionsWidth="w-20"
    card={(line) => <LineCard line={line} texts={texts} onOpen={onOpen} onMatch={onMatch} />}
    cardHeight={66}
    empty={empty || { icon: CheckCircleIcon, title: '太棒了！', description: '所有银行流水已匹配完成' }}
  />
)

interface MatchButtonProps {
  line: BankTransaction
  onMatch: (line: BankTransaction) => void
}

const MatchButton = ({ line, onMatch }: MatchButtonProps) => (
  <RowAction isNext aria-label={`匹配 ${titleOf(line)}`} onClick={() => onMatch(line)}>
    匹配
  </RowAction>
)

const titleOf = ({ description, counterparty }: BankTransaction): string => description || counterparty || '无摘要'

const columnsWith = (texts: BankLineTexts): Column<BankTransaction>[] => [
  { title: '摘要', value: titleOf },
  { title: '对方', value: ({ counterparty }) => counterparty ?? '', width: 'w-56 @max-3xl:w-36' },
  { title: '银行账户', value: texts.account, width: 'w-40', isQuiet: true, isWideOnly: true },
  { title: '交易日期', value: texts.day, width: 'w-26' },
  {
    title: '金额',
    value: texts.signedAmount,
    show: (line) => <SignedAmount line={line} texts={texts} className="block text-right" />,
    isAmount: true,
    width: 'w-36',
  },
  {
    title: '状态',
    value: ({ status }) => BankLineStatusLabels[status],
    show: ({ status }) => <StateBadge>{BankLineStatusLabels[status]}</StateBadge>,
    width: 'w-24',
  },
]

interface LineCardProps extends Pick<BankLineTableProps, 'texts' | 'onOpen' | 'onMatch'> {
  line: BankTransaction
}

const LineCard = ({ line, texts, onOpen, onMatch }: LineCardProps) => (
  <div className="flex items-center gap-3">
    <button
      type="button"
      className="focus-ring grid min-w-0 flex-1 grid-cols-1 gap-1 text-left"
      onClick={() => onOpen(line.id)}
    >
      <span className="flex items-baseline gap-3">
        <span className="min-w-0 flex-1 truncate">{titleOf(line)}</span>
        <SignedAmount line={line} texts={texts} className="font-semibold" />
      </span>
      <span className="flex items-baseline gap-3 text-xs">
        <span className="min-w-0 flex-1 truncate text-muted-foreground">
          {texts.account(line)} · {texts.day(line)}
          {line.counterparty && ` · 对方：${line.counterparty}`}
        </span>
        <StateBadge>{BankLineStatusLabels[line.status]}</StateBadge>
      </span>
    </button>
    {onMatch && line.status === 'unmatched' && <MatchButton line={line} onMatch={onMatch} />}
  </div>
)
