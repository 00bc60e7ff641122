/*
 * Opens forms whose fields depend on a chosen kind and picks every option once. A kind whose
 * fields throw while being drawn fails the test, without its fields being listed here. The options
 * are read from the form itself, so added kinds are covered too.
 */
import { screen } from '@testing-library/react'
import type { ReactElement } from 'react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { serve } from '#client/core/testing/service.ts'
import TaxRuleEditPage from '#client/features/admin/tax-rules/tax-rule-edit-page.tsx'
import { InvoiceEntryForm } from '#client/features/banking/invoices/entry-form.tsx'
import { NewFilingDialog } from '#client/features/payroll/achievements/new-filing-dialog.tsx'
import { LaborContractWizard } from '#client/features/payroll/contracts/labor-contract-wizard.tsx'
import { DeductionDialog } from '#client/features/payroll/deductions/deduction-dialog.tsx'
import { SpecialDeductionDialog } from '#client/features/payroll/deductions/special-deduction-dialog.tsx'
import { IncomeDialog } from '#client/features/payroll/registers/income-dialog.tsx'
import { CreateWorkspaceDialog } from '#client/features/workspaces/create/create-workspace-dialog.tsx'
import { severancePayments } from '#domain/payroll/registers/severance.ts'

const close = () => undefined

it.each<[choice: string, form: ReactElement]>([
  ['扣除类型', <DeductionDialog key="" employeeId="e" deduction={undefined} onClose={close} />],
  ['扣除类型', <SpecialDeductionDialog key="" employeeId="e" deduction={undefined} onClose={close} />],
  ['备案类型', <NewFilingDialog key="" type="cash_reward" staff={[]} onClose={close} />],
  [
    '补偿类型',
    <IncomeDialog key="" register={severancePayments} entry={undefined} filter={{}} staff={[]} onClose={close} />,
  ],
  ['合同类型', <LaborContractWizard key="" onClose={close} />],
  ['票据格式', <InvoiceEntryForm key="" />],
  ['计算类型', <TaxRuleEditPage key="" />],
  ['经营主体', <CreateWorkspaceDialog key="" open onOpenChange={close} onSuccess={close} />],
])('shows the fields of every kind under %s', async (choice, form) => {
  serve({})
  const { user } = openScreen(form, ['*'])
  // A function and not a kept element, because a choice may draw the form anew and leave an old
  // element detached.
  const field = () => screen.getByRole('combobox', { name: new RegExp(choice) })
  await user.click(field())
  const names = screen.getAllByRole('option').map(({ textContent }) => textContent ?? '')
  // Closes the list after its names have been read, so that the first click in the loop opens it
  // again.
  await user.keyboard('{Escape}')
  // getAllByRole already throws when there are no options; together with this line, at least two
  // are certain.
  expect(names).not.toHaveLength(1)
  for (const name of names) {
    await user.click(field())
    await user.click(screen.getByRole('option', { name }))
    // Proves that the choice was taken, not just that the click went through.
    expect(field().textContent).toContain(name)
  }
})
