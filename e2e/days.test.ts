import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

test('pages left open overnight go on with the new day, and what somebody chose stays', async ({ page, product }) => {
  await found(await person(product, 'wang@example.com'), '苏州邻居贸易')
  await page.clock.install({ time: new Date('2026-11-30T23:00:00+08:00') })
  await signIn(page, 'wang@example.com', '/journal-entries')
  const inFront = page.locator('[data-agent-page-surface=active]')
  const lastDay = inFront.getByLabel('结束日期', { exact: true })
  const day = inFront.getByLabel('日期', { exact: true })
  const goTo = (name: string) => page.getByRole('tab', { name }).click()
  await expect(lastDay).toHaveValue('2026-11-30')
  await page.getByRole('button', { name: '账簿查询' }).click()
  await inFront.getByLabel('科目类型').click()
  await page.getByRole('option', { name: '资产' }).click()
  await expect(lastDay).toHaveValue('2026-11-30')
  await page.getByRole('button', { name: '打开新标签页' }).click()
  await page.getByRole('menuitem', { name: '新建凭证' }).click()
  await expect(day).toHaveValue('2026-11-30')

  await page.clock.fastForward('09:00:00')
  await expect(day).toHaveValue('2026-12-01')
  await goTo('账簿查询')
  await expect(lastDay).toHaveValue('2026-12-01')
  await lastDay.fill('2026-11-15')
  await goTo('凭证管理')
  await expect(lastDay).toHaveValue('2026-12-01')
  await expect(inFront.getByLabel('开始日期', { exact: true })).toHaveValue('2026-12-01')

  await goTo('新建凭证')
  await page.getByLabel('摘要', { exact: true }).fill('十二月房租')
  await page.clock.fastForward('24:00:00')
  await expect(day).toHaveValue('2026-12-01')
  await goTo('账簿查询')
  await expect(lastDay).toHaveValue('2026-11-15')
})
