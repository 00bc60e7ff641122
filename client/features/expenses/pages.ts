import { lazyPage } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { expensesPages } from '#domain/expenses/pages.ts'

const expenseClaims = lazyPage(() => import('./expense-claims-page.tsx'))

export const expensesScreens = {
  '/expense-claims': expenseClaims,
  '/expense-claims/create': expenseClaims,
  '/expense-claims/detail': expenseClaims,
} satisfies Screens<typeof expensesPages>
