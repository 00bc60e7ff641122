import { lazyPart } from '#client/ui/lazy-part.tsx'

/* What opens over the list, or stands there once something is ticked. */

export const BatchButtons = lazyPart(async () => (await import('./batch-buttons.tsx')).BatchButtons)

export const EntryDetailDrawer = lazyPart(async () => (await import('./entry-detail-drawer.tsx')).EntryDetailDrawer)

export const EditVoucherDialog = lazyPart(
  async () => (await import('./entry/edit-voucher-dialog.tsx')).EditVoucherDialog,
)

export const EditWaitingVoucherDialog = lazyPart(
  async () => (await import('./entry/edit-voucher-dialog.tsx')).EditWaitingVoucherDialog,
)

export const RejectVoucherDialog = lazyPart(
  async () => (await import('./reject-voucher-dialog.tsx')).RejectVoucherDialog,
)
