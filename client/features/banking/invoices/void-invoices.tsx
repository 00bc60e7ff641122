import { useState } from 'react'
import { invoiceFamilies } from '#client/core/books.ts'
import { forAll, tellTally } from '#client/core/query/for-all.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import type { BusinessVatInvoice } from '#domain/banking/invoices/invoice.ts'

const advice = '仅用于录错或误导入的发票。作废后不再计入统计和申报，发票号码可以重新录入。此操作无法撤销。'

export function VoidInvoiceButton({ id, invoice_identifier }: BusinessVatInvoice) {
  const [isAsking, setAsking] = useState(false)
  const voiding = useWrite(businessVatInvoicesApi.void, {
    action: '作废发票',
    done: '发票已作废',
    refreshes: invoiceFamilies,
  })
  return (
    <>
      <Button type="button" variant="outline" className="text-destructive" onClick={() => setAsking(true)}>
        作废
      </Button>
      {isAsking && (
        <ConfirmDialog
          title={`作废发票 ${invoice_identifier}？`}
          action="作废"
          onConfirm={() => voiding.mutateAsync({ params: { id } })}
          onClose={() => setAsking(false)}
        >
          {advice}
        </ConfirmDialog>
      )}
    </>
  )
}

interface BatchProps {
  invoices: readonly BusinessVatInvoice[]
  onDone: () => void
}

/** For a whole archive that was imported by mistake. */
export function VoidInvoicesButton({ invoices, onDone }: BatchProps) {
  const [isAsking, setAsking] = useState(false)
  const run = async () => {
    const tally = await forAll(invoices, ({ id }) => call(businessVatInvoicesApi.void, { params: { id } }), {
      action: '作废发票',
      nameOf: ({ invoice_number }) => invoice_number,
      refreshes: invoiceFamilies,
    })
    onDone()
    tellTally('批量作废', tally)
  }
  return (
    <>
      <Button type="button" variant="outline" className="text-destructive" onClick={() => setAsking(true)}>
        批量作废 ({invoices.length})
      </Button>
      {isAsking && (
        <ConfirmDialog
          title={`作废 ${invoices.length} 张发票？`}
          action="作废"
          onConfirm={run}
          onClose={() => setAsking(false)}
        >
          {advice}
        </ConfirmDialog>
      )}
    </>
  )
}
