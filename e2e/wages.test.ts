import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

const count = 100

test('types the wages of a hundred people without a mouse, creates and posts them', async ({ product, page }) => {
  const owner = await person(product, 'wages@example.com')
  const company = await found(owner, '明远制造')
  const staff = Array.from({ length: count }, (_, place) => ({ name: `员工${place + 1}`, hire_date: '2026-01-01' }))
  await owner('/api/employees/batch', { employees: staff }, company)
  await signIn(page, 'wages@example.com', '/payroll?tab=payroll')

  await page.getByRole('textbox', { name: '员工1 应发' }).focus()
  await page.keyboard.type('12000')
  await page.keyboard.press('Tab')
  await page.keyboard.type('1500')
  await page.keyboard.press('Shift+Tab')
  for (let place = 2; place <= count; place++) {
    await page.keyboard.press('Enter')
    await page.keyboard.type('9000')
  }
  await expect(page.getByRole('textbox', { name: `员工${count} 应发` })).toBeFocused()

  // Neither another tab nor another month takes away what was typed.
  await page.getByRole('button', { name: '档案管理' }).click()
  await page.getByRole('button', { name: '综合所得' }).click()
  await page.getByRole('button', { name: '上个月' }).click()
  await expect(page.getByRole('textbox', { name: '员工1 应发' })).toHaveValue('')
  await page.getByRole('button', { name: '下个月' }).click()
  await expect(page.getByRole('textbox', { name: '员工1 社保' })).toHaveValue('1,500.00')

  await page.getByRole('textbox', { name: '员工1 社保' }).press('Control+Enter')
  await expect(page.getByText(`已批量创建 ${count} 条工资单`)).toBeVisible()
  await expect(page.getByRole('row', { name: /员工1 / })).toContainText('¥165.00')
  await expect(page.getByRole('button', { name: `过账草稿 (${count})` })).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.getByText('个税所属期')).toBeVisible()
  await page.getByRole('button', { name: '过账', exact: true }).press('Enter')
  await expect(page.getByText(`已过账 ${count} 条，凭证已生成`)).toBeVisible()
  await expect(page.getByRole('row', { name: /员工1 / })).toContainText('已过账')
})
