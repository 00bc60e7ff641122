/*
 * Follows one posted voucher from the balance sheet down to its own text and back through the
 * browser's history, then exports the sheet as a PDF. Afterwards it starts a worker inside the
 * page, to see that the page's security policy allows it.
 */
import { expect } from '@playwright/test'
import { found, person, signIn } from './people.ts'
import { test } from './product.ts'
import { bookkeeperOf } from './vouchers.ts'

test('leads from the balance sheet to a voucher in three presses, and back, and prints the sheet', async ({
  product,
  page,
}) => {
  const owner = await person(product, 'sheet@example.com')
  const company = await found(owner, '杭州禾木家居')
  const { post } = await bookkeeperOf(owner, company)
  await post({ description: '收到投资款', debit: '1002', credit: '3001', amount: '50000.00' })

  await signIn(page, 'sheet@example.com', '/reports')
  await page.getByRole('button', { name: '预览货币资金的余额构成' }).click()
  // Taken after the first press, so the two steps back have to undo the ledger and the voucher but
  // keep the address of the preview.
  const sheet = page.url()
  await page.getByRole('button', { name: '查看组成科目明细账' }).click()
  await page.getByRole('button', { name: /^查看凭证/ }).click()
  await expect(page.getByRole('dialog').getByText('收到投资款').first()).toBeVisible()
  await page.goBack()
  await page.goBack()
  await expect(page).toHaveURL(sheet)

  await page.getByRole('button', { name: '导出', exact: true }).click()
  // The wait begins before the press, since a download that starts at once would otherwise be
  // missed.
  const download = page.waitForEvent('download')
  await page.getByRole('menuitem', { name: 'PDF（打印／签章用）' }).click()
  expect((await download).suggestedFilename()).toMatch(/^资产负债表_\d{8}_\d{6}\.pdf$/)

  // Workbooks of long ledgers are packed by such a worker, which the page's security policy has to let in.
  const answer = await page.evaluate(() => {
    // The worker's whole script posts a 1, so that number arrives only if the script was allowed
    // to run.
    const worker = new Worker(URL.createObjectURL(new Blob(['postMessage(1)'])))
    return new Promise((done) => {
      worker.onmessage = ({ data }) => done(data)
      worker.onerror = () => done('refused')
    })
  })
  expect(answer).toBe(1)
})
