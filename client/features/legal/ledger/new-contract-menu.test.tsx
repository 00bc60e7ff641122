/*
 * Checks which entries the menu offers for a jurisdiction and a permission, by opening it and
 * comparing the labels in their order.
 */
import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { NewContractMenu } from './new-contract-menu.tsx'

// Each case also holds contracts:view, hence the AI entry throughout. The HK case has the same
// permission as the first CN case, so jurisdiction alone makes the labour contract disappear.
it.each([
  ['CN', 'labor_contract:manage', ['AI 合同生成', '新建劳动合同']],
  ['CN', 'payroll:manage', ['AI 合同生成', '新建劳动合同']],
  ['CN', 'payroll:view', ['AI 合同生成']],
  ['HK', 'labor_contract:manage', ['AI 合同生成']],
])('offers in %s to whoever holds %s only what will be let through', async (jurisdiction, permission, labels) => {
  const company = { jurisdiction_profile: { jurisdiction } }
  const { user } = openScreen(<NewContractMenu onChoose={() => {}} />, ['contracts:view', permission], { company })
  await user.click(screen.getByRole('button', { name: '新增' }))
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(labels)
})
