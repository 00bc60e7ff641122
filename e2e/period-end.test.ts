import { expect, type Page } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf, openLastYear, lastYear as year } from './vouchers.ts'

test('closes a year from January to December on one page, with a correction in a closed period', async ({
  product,
  page,
}) => {
  const owner = await person(product, 'year@example.com')
  const company = await found(owner, '杭州禾木家居')
  await openLastYear(owner, company)
  const { post } = await bookkeeperOf(owner, company)
  for (const month of ['01', '04', '07', '10']) {
    const sale = { description: '销售商品', debit: '1002', credit: '5001', amount: '1000.00' }
    const cost = { description: '支付办公费', debit: '5602', credit: '1002', amount: '400.00' }
    await post({ date: `${year}-${month}-10`, ...sale })
    await post({ date: `${year}-${month}-20`, ...cost })
  }

  await signIn(page, 'year@example.com', '/period-end')
  for (const quarter of [1, 2, 3, 4]) await closePeriod(page, `${year}年第${quarter}季度`)

  await page.getByRole('button', { name: `${year}年第2季度 的更多操作` }).click()
  await page.getByRole('menuitem', { name: '重新开启' }).click()
  await expect(page.getByText('小企业准则 — 未来适用法')).toBeVisible()
  await expect(page.getByRole('heading', { name: `当前会计期间：${year}年第2季度` })).toBeVisible()
  await post({ date: `${year}-05-10`, description: '补记运费', debit: '5601', credit: '1002', amount: '50.00' })
  await closePeriod(page, `${year}年第2季度`)

  await page.getByRole('button', { name: '执行年度结转' }).click()
  await page.getByRole('button', { name: '确认执行' }).click()
  await expect(page.getByRole('row', { name: `${year}年度` }).getByText('已锁定')).toBeVisible()

  const balances: { account_code: string; balance: string }[] = await owner(
    `/api/reports/account-balances?start_date=${year}-01-01&end_date=${year}-12-31`,
    undefined,
    company,
  )
  const balanceOf = (code: string) => Number(balances.find(({ account_code }) => account_code === code)?.balance ?? 0)
  expect([balanceOf('5001'), balanceOf('3103'), balanceOf('1002')]).toEqual([0, 0, 2350])
})

/** Goes through all that the page asks for, as somebody would who has nothing but this page. */
async function closePeriod(page: Page, name: string) {
  await expect(page.getByRole('heading', { name: `当前会计期间：${name}` })).toBeVisible()
  await page.getByRole('region', { name: '快捷操作' }).getByRole('button', { name: '损益结转' }).click()
  await expect(page.getByText(/损益结转成功，凭证号: \S+/).first()).toBeVisible()
  await expect(page.getByRole('region', { name: '必需' }).getByRole('button', { name: '损益结转' })).toBeHidden()
  const open = page.getByRole('region', { name: '必需' }).getByRole('button', { name: /^继续/ })
  for (let left = await open.count(); left > 0; left -= 1) {
    await open.first().click()
    await page.getByRole('tab', { name: '期末处理' }).click()
    await expect(open).toHaveCount(left - 1)
  }
  await page.getByRole('button', { name: '关闭会计期间' }).click()
  await expect(page.getByRole('heading', { name: `当前会计期间：${name}` })).toBeHidden()
}
