import { screen, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { ContractWizard } from './contract-wizard.tsx'

/**
 * Covers three kinds of variable: one filled from the company, one required number the user must
 * type, and one optional yes or no that picks between two words in the text.
 */
const template = (id: string, name: string, more: object = {}) => ({
  id,
  name,
  description: `${name}的说明`,
  category: 'lease',
  version: 2,
  contract_type: 'rental',
  variables: [
    { name: 'tenant', label: '承租方', type: 'text', required: true, auto_fill_from: 'workspace.name' },
    { name: 'rent', label: '月租金', type: 'number', required: true },
    { name: 'pays_fees', label: '物业费', type: 'boolean', required: false, options: ['是'] },
  ],
  content: `# ${name}\n承租方：{{tenant}}，月租金{{rent:amount}}，物业费{{pays_fees?甲方|乙方}}承担。\n{{clauses}}\n`,
  ...more,
})

it.each([
  ['HK', true],
  ['CN', false],
])('tells a company in %s of the mainland’s law from the beginning: %s', async (jurisdiction, isTold) => {
  serve({ 'GET /api/contract-templates': () => json([template('a', '房屋租赁合同')]) })
  openScreen(<ContractWizard onClose={vi.fn()} />, [], { company: { jurisdiction_profile: { jurisdiction } } })
  await screen.findByText('房屋租赁合同')
  // Asked only after the template has appeared, so that a missing notice means it isn't shown, not
  // that the screen is still loading.
  expect(screen.queryByText(/依据中国内地法律/) !== null).toBe(isTold)
})

it('fills the paper while one types, and forgets clauses and values with another template', async () => {
  const onClose = vi.fn()
  const sent = serve({
    'GET /api/contract-templates': () => json([template('a', '房屋租赁合同'), template('b', '设备租赁合同')]),
    'GET /api/contract-clauses': () =>
      json([{ id: 'c1', name: '提前退租', clause_type: 'termination', content: '提前两个月' }]),
    'POST /api/contracts/validate': ({ body }) => {
      // Refuses until a rent is sent, which lets the same test see both a failed and a passed
      // check.
      const { rent } = (body as { variables: { rent?: string } }).variables
      return json(rent ? { ok: true, errors: [] } : { ok: false, errors: ['请填写月租金'] })
    },
    'POST /api/contracts/generate': () =>
      json({ content: '# 写好的合同', warnings: ['请核对'], template_name: '房屋租赁合同' }),
  })
  const { user } = openScreen(<ContractWizard onClose={onClose} />)
  const press = (name: string | RegExp) => user.click(screen.getByRole('button', { name }))
  const paper = (name: string) => within(screen.getByRole('article', { name }))
  await screen.findByText('设备租赁合同')
  await press(/^设备租赁合同/)
  await press('下一步')
  // Typed for the second template, only to see that it is lost when the first is chosen.
  await user.type(screen.getByLabelText(/^承租方/), '有限公司')
  await press('上一步')
  await press(/^房屋租赁合同/)
  await press('下一步')
  // Choosing another template emptied the typed values, so the field is back to what the company's
  // record gives.
  expect(screen.getByLabelText<HTMLInputElement>(/^承租方/).value).toBe('杭州禾木')
  await press('下一步')
  expect(await screen.findByText('请填写月租金')).toBeTruthy()
  await user.type(screen.getByLabelText(/^月租金/), '1200.5')
  // The message goes while typing, before the server is asked again.
  expect(screen.queryByText('请填写月租金')).toBeNull()
  // The amount format turns 1200.5 into two decimals with a thousands comma, and adds the sum in
  // Chinese capitals.
  expect(paper('房屋租赁合同').getByText('1,200.50元（大写：人民币壹仟贰佰元伍角整）')).toBeTruthy()
  await press('下一步')
  await user.click(await screen.findByRole('checkbox', { name: '提前退租' }))
  // The ticked clause stands on the paper before anything has been generated.
  expect(paper('房屋租赁合同').getByRole('heading', { name: /第一条.提前退租/ })).toBeTruthy()
  await press('生成合同')
  expect(await screen.findByText('请核对')).toBeTruthy()
  // The last request holds the rent as the typed string. The untouched optional variable is not in
  // it.
  expect(sent.at(-1)?.body).toEqual({
    template_id: 'a',
    variables: { tenant: '杭州禾木', rent: '1200.5' },
    clause_ids: ['c1'],
  })
  expect(paper('房屋租赁合同').getByRole('heading', { name: '写好的合同' })).toBeTruthy()
  await press('完成')
  expect(onClose).toHaveBeenCalled()
})
