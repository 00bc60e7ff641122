import { InfoIcon } from '@phosphor-icons/react/Info'
import { Link } from 'react-router'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'

export interface Reversal {
  entryId: string
  entryNumber: string
  /** What it reverses, as the list calls it. */
  sourceLabel: string
}

interface ReversalNoticeProps {
  reversal: Reversal
  onOpenEntry: ((entryId: string) => void) | undefined
  onDismiss: () => void
}

export const ReversalNotice = ({ reversal, onOpenEntry, onDismiss }: ReversalNoticeProps) => (
  <Alert>
    <InfoIcon aria-hidden className="text-info" />
    <AlertTitle>冲销凭证已生成，但还没有生效</AlertTitle>
    <AlertDescription>
      {reversal.sourceLabel} 的冲销凭证 {reversal.entryNumber}{' '}
      目前是草稿；审核并过账后账簿才会真正改动，重复凭证也才会从下面的清单里消失。
      <div className="mt-2 flex flex-wrap gap-2">
        <Button asChild size="sm">
          <Link to="/journal-entries?status=pending">去审核并过账</Link>
        </Button>
        {onOpenEntry && (
          <Button type="button" variant="outline" size="sm" onClick={() => onOpenEntry(reversal.entryId)}>
            就地查看冲销凭证
          </Button>
        )}
        <Button type="button" variant="ghost" size="sm" onClick={onDismiss}>
          知道了
        </Button>
      </div>
    </AlertDescription>
  </Alert>
)
