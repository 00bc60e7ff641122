/*
 * Runs the contract list on two served records and checks what the search finds, that the counts
 * follow it, and that no delete button turns up for a user who may view and manage payroll.
 */
import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import LaborContractsTab from './labor-contracts-tab.tsx'

/**
 * `more` is spread last and so replaces defaults. The capitals in the id number and in CFO matter
 * to the searches below.
 */
const contract = (id: string, employee_name: string, more: object = {}) => ({
  id,
  employee_name,
  id_card_no: '11010519491231002X',
  contract_type: 'fixed_term',
  position: 'CFO',
  monthly_salary: '12500.00',
  start_date: '2026-01-01',
  end_date: null,
  status: 'active',
  ...more,
})

it('searches names and positions in any case, numbers as they stand, and counts what is found', async () => {
  // Only the first keeps CFO, while both share the id number, so 'cfo' finds one and 'X' two.
  const items = [contract('a', '张三'), contract('b', '李四', { position: '会计', status: 'expired' })]
  serve({ 'GET /api/labor-contracts': () => json({ items }) })
  const { user } = openScreen(<LaborContractsTab />, ['payroll:view', 'payroll:manage'])
  expect(await screen.findByText('共 2 份劳动合同')).toBeTruthy()
  const rowsFor = async (text: string) => {
    await user.clear(screen.getByRole('searchbox'))
    if (text) await user.type(screen.getByRole('searchbox'), text)
    // The header is a row as well and is taken off. When nothing is found there is no header
    // either, which gives 0 - 1 = -1.
    return screen.queryAllByRole('row').length - 1
  }
  expect([await rowsFor('cfo'), await rowsFor('X'), await rowsFor('x')]).toEqual([1, 2, -1])
  expect(screen.getByText('未找到匹配的劳动合同')).toBeTruthy()
  await rowsFor('张')
  // getByText throws when a text is missing, so the length is only a formal check.
  expect([screen.getByText('有效：1'), screen.getByText('已过期：0')]).toHaveLength(2)
  expect(screen.queryByRole('button', { name: /删除/ })).toBeNull()
})
