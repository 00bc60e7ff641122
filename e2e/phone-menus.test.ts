import { expect } from '@playwright/test'
import { phoneWindow, putPhoneBridgeOn } from '../tools/phone-shell/shell.ts'
import { colleague, found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { lastYear, openLastYear } from './vouchers.ts'

test.use(phoneWindow)

const owner = 'owner@example.com'
const employee = 'employee@example.com'

test('employees begin with their own payslips and claims', async ({ product, page }) => {
  const ask = await person(product, owner)
  const company = await found(ask, '苏州邻居贸易')
  await openLastYear(ask, company)
  await colleague(product, ask, { workspaceId: company, email: employee, role: 'employee' }, '林小雨')
  const write = (path: string, body: object) => ask(`/api/${path}`, body, company)
  for (const [name, linked] of [
    ['林小雨', { linked_user_email: employee }],
    ['王雅琴', {}],
  ] as const) {
    const { id } = await write('employees', { name, hire_date: `${lastYear}-01-01` })
    await ask(`/api/employees/${id}`, { ...linked, department: '销售部' }, company, 'PATCH')
    for (const [month, gross_salary] of ['8000', '8100', '8200', '8300'].entries()) {
      const period = `${lastYear}-0${month + 1}`
      const wage = { employee_id: id, period, gross_salary, social_insurance: '0', housing_fund: '0' }
      const payroll = await write('payroll-records', wage)
      await write('payroll-records/post', { period, payroll_ids: [payroll.id] })
    }
  }

  await signIn(page, employee)
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('员工中心')
  const months = page.getByRole('button', { name: new RegExp(`^${lastYear}年`) })
  await expect(months).toHaveText([/4月.*8,/, /3月/, /2月/])
  await expect(page.getByText('¥8,300.00')).toBeVisible()
  await page.getByRole('button', { name: '工资条' }).click()
  await expect(months, 'the rest unfolds in place').toHaveCount(4)
  await page.getByRole('link', { name: '更多' }).click()
  await expect(page.getByRole('link', { name: '薪酬个税' })).toHaveCount(0)
  await page.getByRole('button', { name: '退出登录' }).click()
  await page.waitForURL('**/auth')
})

test('a half-written letter stays behind the menu, and the scanner tells its cases apart', async ({
  product,
  page,
  browser,
}) => {
  await found(await person(product, owner), '苏州邻居贸易')
  const shell = await putPhoneBridgeOn(page)
  await signIn(page, owner)
  const heading = page.getByRole('heading', { level: 1 })

  await page.getByRole('link', { name: '财税', exact: true }).click()
  await page.getByRole('link', { name: '法律事务' }).click()
  await page.getByRole('link', { name: '催款函' }).click()
  await expect(heading).toHaveText('催款函')
  const debtor = page.getByLabel('债务方名称')
  await debtor.fill('南通麦田厨具')
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('link', { name: '合同台账' }).click()
  await expect(heading).toHaveText('合同台账')
  await shell.pressBack()
  await page.getByRole('link', { name: '催款函' }).click()
  await expect(debtor).toHaveValue('南通麦田厨具')
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '返回' }).click()

  await page.getByRole('link', { name: /^更多/ }).click()
  await expect(page.getByRole('heading', { level: 2 }).first()).toHaveText('未保存的内容')
  await page.getByRole('button', { name: '退出登录' }).click()
  await expect(page.getByText('标签页「催款函」有未保存的更改')).toBeVisible()
  await page.getByRole('button', { name: '继续编辑' }).click()
  await page.getByRole('link', { name: '催款函' }).click()
  await expect(debtor, 'the letter, not its menu').toHaveValue('南通麦田厨具')
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('link', { name: /^更多/ }).click()
  await page.getByRole('link', { name: '扫码登录' }).click()
  const scan = page.getByRole('button', { name: '点击扫描二维码' })
  await scan.click()
  await expect(scan, 'after a closed camera').toBeVisible()
  shell.answers.code = 'https://example.com'
  await scan.click()
  await expect(page.getByRole('alert')).toContainText('无效的二维码')
  await page.getByRole('button', { name: '重新扫描' }).click()
  shell.answers.code = ''
  await scan.click()
  await expect(scan, 'after a code without text').toBeVisible()

  const computer = await browser.newPage({ baseURL: product.url })
  const initiated = computer.waitForResponse('**/api/auth/qr/initiate')
  await computer.goto('/auth')
  await computer.getByRole('button', { name: '扫码登录' }).click()
  const { qrToken } = await (await initiated).json()
  shell.answers.code = `zelm://qr-login/${qrToken}`
  await scan.click()
  await expect(page.getByText('电脑端已自动登录，可以开始使用了')).toBeVisible()
  await computer.waitForURL('**/dashboard')
})
