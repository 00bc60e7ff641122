import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { EntryDetailPanel } from './entry-detail-panel.tsx'
import { useJournalEntryDetail } from './vouchers.ts'

/** One voucher to read, wherever it is met. */
export const VoucherPeek = ({ id }: { id: string }) => (
  <ListState
    list={useJournalEntryDetail(id)}
    what="凭证"
    failure="凭证加载失败，请关闭后重试"
    loading={
      <div className="flex items-center justify-center gap-2 py-16 text-muted-foreground text-sm">
        <LoadingIndicator label="正在加载凭证" />
        正在加载凭证
      </div>
    }
  >
    {(entry) => <EntryDetailPanel entry={entry} />}
  </ListState>
)
