import { useState } from 'react'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import type { OpeningBalanceImportDialogProps } from './opening-balance-import-form.tsx'

const Form = lazyPart(async () => (await import('./opening-balance-import-form.tsx')).OpeningBalanceImportForm)

/** Takes over the balances of other books from a file. What was chosen stays while it is closed, for this company. */
export function OpeningBalanceImportDialog(props: OpeningBalanceImportDialogProps) {
  const [wasOpened, setOpened] = useState(false)
  if (props.open && !wasOpened) setOpened(true)
  return wasOpened && <Form key={props.workspaceId} {...props} />
}
