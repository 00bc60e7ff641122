import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { bankingPages } from '#domain/banking/pages.ts'

/** The list and its open invoice. */
const phoneInvoices = phoneScreen(() => import('./invoices/phone/mobile-invoice-list.tsx'), {
  understands: ['id', 'direction=output', 'direction=input'],
})
const invoices = lazyPage(() => import('./invoices/invoices-page.tsx'), phoneInvoices)

export const bankingScreens = {
  '/invoices': invoices,
  '/invoices/detail': invoices,
  '/invoices/new': lazyPage(() => import('./invoices/new-invoice-page.tsx')),
  '/invoices/:id': lazyPage(() => import('./invoices/invoice-page.tsx'), phoneInvoices),
  '/invoices/statistics': lazyPage(() => import('./invoices/statistics-page.tsx')),
  '/invoices/reconciliation': lazyPage(() => import('./settlement/invoice-reconciliation-page.tsx')),
  '/reconciliation': lazyPage(() => import('./reconciliation-page.tsx')),
  '/reconciliation-reports': lazyPage(() => import('./settlement/reconciliation-reports-page.tsx')),
} satisfies Screens<typeof bankingPages>
