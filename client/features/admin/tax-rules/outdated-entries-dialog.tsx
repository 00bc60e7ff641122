/*
 * Warns, for a published rule, which published knowledge entries still state the old figures.
 * Figures and entries both come with the rule in outdated, so nothing is fetched here; the dialog
 * lists the entries and leaves correcting them to the knowledge page.
 */
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { complianceKbApi } from '#domain/legal/knowledge/api.ts'
import type { PublishedTaxRule } from '#domain/tax/rule-versions/api.ts'

/** What the assistant would go on to answer by the old law. */
export function OutdatedEntriesDialog({ rule, onClose }: { rule: PublishedTaxRule; onClose: () => void }) {
  // Without the right to the knowledge list, a link would lead nowhere useful, so the question is
  // shown as plain text.
  const { may } = usePermissions()
  const { figures, entries } = rule.outdated
  // The dialog is open for as long as it is rendered. Every way of closing it ends in onClose, and
  // the parent must then stop rendering it.
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>请核对合规知识</DialogTitle>
          <DialogDescription>
            “{rule.name}”自 {rule.effective_from} 起生效。以下已发布的条目仍写有原来的{figures.join('、')}
            ，从这一天起不再用于问答，请核对并重新审核、发布：
          </DialogDescription>
        </DialogHeader>
        <ul className="grid gap-2 text-sm">
          {entries.map(({ id, question }) => (
            <li key={id}>
              {may(complianceKbApi.list) ? (
                // The others are still to be looked at, so the list stays.
                <a
                  href={`/admin/compliance-kb?${new URLSearchParams({ q: question })}`}
                  target="_blank"
                  rel="noopener noreferrer"
                  className="text-primary hover:underline"
                >
                  {question}
                </a>
              ) : (
                question
              )}
            </li>
          ))}
        </ul>
        <DialogFooter>
          <Button onClick={onClose}>知道了</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
