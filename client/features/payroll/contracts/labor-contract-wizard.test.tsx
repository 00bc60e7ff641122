/*
 * Takes the contract wizard through one whole run against served answers. On the way it reads the
 * probation cap and the minimum wage, then composes twice: the first attempt is refused by
 * validation, the second passes. At the end it compares the bodies of both attempts.
 */
import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { LaborContractWizard } from './labor-contract-wizard.tsx'

it('shows what the law allows beside the fields, and composes nothing before it is kept', async () => {
  // shift() hands these out in order, one for each validate request.
  const answers = [
    { ok: false, errors: ['请填写基本工资'], warnings: [] },
    { ok: true, errors: [], warnings: [] },
  ]
  const sent = serve({
    'GET /api/labor-contracts/min-wage': () => json({ monthly_wage: '2680.00', is_lowest: false }),
    'POST /api/labor-contracts/validate': () => json(answers.shift()),
    'POST /api/labor-contracts/generate': () => json({ id: 'c1', content: '# 劳动合同' }),
  })
  const { user } = openScreen(<LaborContractWizard onClose={() => undefined} />)
  const press = (name: string) => user.click(screen.getByRole('button', { name }))
  // Typing adds to what a field holds, so it is cleared first; an empty text just leaves it
  // cleared.
  const type = async (label: RegExp, text: string) => {
    await user.clear(screen.getByLabelText(label))
    if (text) await user.type(screen.getByLabelText(label), text)
  }
  await press('下一步')
  expect(screen.getByText('法定上限: 6 个月')).toBeTruthy()
  await press('上一步')
  await type(/^合同开始日期/, '2026-01-01')
  await type(/^合同结束日期/, '2026-12-31')
  await press('下一步')
  expect(screen.getByText('法定上限: 2 个月')).toBeTruthy()
  // Probation still stands at '0', so no field for its pay is expected.
  expect(screen.queryByLabelText(/^试用期工资/)).toBeNull()
  await type(/^试用期（月）/, '7')
  await type(/^所在省份/, '广东省')
  expect(await screen.findByText('最低工资: ¥2,680.00；不低于约定工资的 80%')).toBeTruthy()
  // Emptied so that the body must carry salary_day as 0.
  await type(/^每月发薪日/, '')
  await press('下一步')
  await press('生成预览')
  expect(await screen.findByText('请填写基本工资')).toBeTruthy()
  await press('生成预览')
  expect(await screen.findByText('合规校验通过')).toBeTruthy()
  // Equal bodies show that a refusal loses no input and that the retry keeps its draft_id.
  const [first, second] = sent.filter(({ path }) => path.endsWith('/validate')).map(({ body }) => body)
  expect(first).toMatchObject({ employer_name: '杭州禾木', probation_months: 7, salary_day: 0, has_non_compete: false })
  expect(second).toEqual(first)
})
