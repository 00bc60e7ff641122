import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from '@playwright/test'
import { RULE_ANALYSIS_DISCLAIMER } from '#domain/ai/labels.ts'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { answerQuestion, openApplication, withLocalAgent } from './desktop.ts'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'

test('the desktop application answers from a granted folder and the books, in one conversation', async ({
  product,
}) => {
  test.slow()
  const { path: place, remove } = temporaryFolder('desktop')
  const books = join(place, '合同')
  mkdirSync(books)
  writeFileSync(join(books, '租赁.txt'), '月租金 3000 元')
  writeFileSync(join(place, '密码.txt'), '绝密')
  symlinkSync(join(place, '密码.txt'), join(books, '链接.txt'))
  await product.restart(withLocalAgent)
  const shell = await openApplication(product, place, books)
  const { page } = shell
  await found(await person(product, 'wang@example.com', '王会计'), '苏州邻居贸易')
  await signIn(page, 'wang@example.com', '/journal-entries')

  await page.getByRole('button', { name: '打开页面助手' }).click()
  await page.getByRole('button', { name: '工作目录' }).click()
  await page.getByRole('button', { name: '选择工作目录' }).click()
  await expect(page.getByText(books)).toBeVisible()
  await page.getByRole('button', { name: '确认仅允许读取' }).click()
  await answerQuestion(shell, '允许本机助手读取这个文件夹？')
  await page.getByRole('button', { name: '启动本地 Harness' }).click()
  await expect(page.getByText('已连接', { exact: true })).toBeVisible()
  await page.keyboard.press('Escape')

  const choose = async (name: string, option: string) => {
    await page.getByRole('combobox', { name }).click()
    await page.getByRole('option', { name: option }).click()
  }
  await choose('Agent 执行来源', '本地 Skill')
  await choose('选择 AI 工作方式', '执行')
  const log = page.getByRole('log')
  const prompt = page.getByLabel('向 AI 助手提问')
  const ask = async (question: string) => {
    await prompt.fill(question)
    await prompt.press('Enter')
  }
  await ask('租赁.txt 里写了什么')
  await expect(log.getByText('月租金 3000 元')).toBeVisible()
  await expect(log.getByText(RULE_ANALYSIS_DISCLAIMER)).toBeVisible()
  await ask('链接.txt 里写了什么')
  await expect(log.getByText('没有这个文件')).toBeVisible()
  await ask('支付办公费 300 元，今天，无附件')
  const plan = page.getByRole('region', { name: 'Agent 行动计划' })
  // The rules for the books load with the first question about them.
  await expect(plan).toContainText('借¥300.00 5602 管理费用', { timeout: 60_000 })

  await page.reload()
  await expect(log.getByText('月租金 3000 元')).toBeVisible()
  await plan.getByRole('button', { name: '确认记账' }).click()
  await expect(page.getByRole('row', { name: /支付办公费/ })).toContainText('¥300.00')

  await choose('选择本地权限级别', '工作区内修改')
  await page.getByRole('button', { name: '确认开启' }).click()
  await answerQuestion(shell, '允许本机助手在这个文件夹中修改文件？')
  await expect(page.getByRole('combobox', { name: '选择本地权限级别' })).toHaveText('工作区内修改')
  await shell.close()
  remove()
})
