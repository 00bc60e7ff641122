import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { queryClient } from '#client/core/cache/client.ts'
import { reportError } from '#client/core/errors/report.ts'
import { withParameters } from '#client/core/with-parameters.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { voucherQuery } from './vouchers.ts'

/**
 * Opens the voucher that the address names, or the news that led here, whether or not the list holds it. Closed again,
 * it is forgotten, so that a reload doesn't bring it back.
 */
export function useLinkedVoucher(isOpen: boolean, onOpen: (voucher: JournalEntry) => void): void {
  const { key, state } = useLocation()
  const [parameters, setParameters] = useSearchParams()
  const id: unknown = parameters.get('id') ?? state?.openEntryId
  const workspaceId = useWorkspaceId()
  const asked = useRef('')
  const wasOpen = useRef(isOpen)
  const open = useEffectEvent(onOpen)
  const forget = useEffectEvent(() => {
    if (!id) return
    // Takes the news along, which the browser keeps with the address.
    setParameters(withParameters({ id: null }), { replace: true })
  })

  useEffect(() => {
    if (typeof id !== 'string' || asked.current === key) return
    asked.current = key
    queryClient
      // News tells of a change, which a copy read before wouldn't show.
      .fetchQuery({ ...voucherQuery(workspaceId, id), staleTime: 0 })
      .then(open, (error: unknown) => reportError(error, { action: '打开凭证', entity: '凭证' }))
  }, [id, key, workspaceId])

  useEffect(() => {
    if (wasOpen.current && !isOpen) forget()
    wasOpen.current = isOpen
  }, [isOpen])
}
