/*
 * Sends an invoice and a contract to two houses, one opened with a scripted model's settings and
 * one without, and checks what is made of them. The chat gets only a file's url, so each question
 * needs an upload first. The first test looks at the finished answers; the second queues the
 * model's replies beforehand and then reads what the model was asked.
 */
import { expect, it } from 'vitest'
import { type Caller, openHouse } from '../../testing/house.ts'
import { invoiceFile } from '../../testing/invoice-file.ts'
import { calls, payment, says, scriptedModel } from '../../testing/scripted-model.ts'

const { script, asked, settings } = await scriptedModel()
const plain = await openHouse()
const house = await openHouse(settings)

const printed = `电子发票（普通发票） 发票号码：26312000000012345679
开票日期：2026年12月18日
购 名称：测试公司 销 名称：杭州文具店
*纸制品*打印纸 100.00 13% 13.00
合 计 ¥100.00 ¥13.00
价税合计（大写） 壹佰壹拾叁圆整 （小写）¥113.00`
/**
 * Mentions an invoice and a total although it is a contract, so those words alone must not turn it
 * into a voucher.
 */
const contract =
  '服务合同\n第一条 付款\n签订后支付100%，价税合计 ¥10,600.00，乙方开具增值税专用发票。\n第二条 争议\n提交仲裁解决。'

/** As the page sends files to which nothing was written. */
async function sendAlone(where: typeof house, caller: Caller, name: string, content: string, typed = '请审查这份合同') {
  const { url } = await where.upload(caller, name, content)
  const question = { question: typed, review_perspective: 'party_b', attachment_urls: [url] }
  return (await where.request('POST /api/agent/chat', caller, question)).body
}

it('drafts a voucher for an invoice and reviews a contract, whatever the page calls them', async () => {
  const owner = await plain.owner()
  const summary = async (name: string, content: string) =>
    (await sendAlone(plain, owner, name, content)).action_plan.preview_payload.summary
  expect(await summary('发票.xml', invoiceFile(1))).toMatch(/^2026-12-18 打印纸.*\n借：¥1,130.00 5602/)
  expect(await summary('发票.txt', printed)).toMatch(/^2026-12-18 打印纸（杭州文具店）\n借：¥113.00 5602/)
  const review = await sendAlone(plain, owner, '合同.txt', contract)
  expect(review).toMatchObject({ module: 'contract_review', risks: expect.arrayContaining([expect.anything()]) })
  expect(review).not.toHaveProperty('action_plan')
  // Wishes in a person's own words. The last has more behind 合同, which asksForReview lets pass
  // only because 审 stands before it.
  for (const wish of ['帮我审查这份合同', '看看这个合同有没有问题', '请审查这份合同，我们是乙方'])
    expect(await sendAlone(plain, owner, '合同.txt', contract, wish)).toMatchObject({
      module: 'contract_review',
      risks: review.risks,
    })
  const { items } = (await plain.request('GET /api/agent/sessions', owner)).body
  expect(items.map(({ sessionName }: { sessionName: string }) => sessionName)).toEqual(
    expect.arrayContaining(['发票.xml', '发票.txt', '合同.txt']),
  )
})

it('has a model do the same, and look itself at what has no text', async () => {
  const owner = await house.owner()
  const told = () => [asked.at(-1)?.messages[0]?.content, asked.at(-1)?.messages.at(-1)?.content]
  script.push(calls('propose_journal_entry', payment()), says('请核对。'))
  expect((await sendAlone(house, owner, '发票.txt', printed)).action_plan.status).toBe('pending')
  // This question took two rounds, a tool call and the closing words. What replaced the page's
  // sentence ends the messages of the first round, hence -2.
  expect(asked.at(-2)?.messages.at(-1)?.content).toBe('请按发来的文件记账。')
  script.push(says('没有问题。'))
  expect((await sendAlone(house, owner, '合同.txt', contract)).module).toBe('contract_review')
  expect(told()[0]).toContain('立场：乙方')
  script.push(says('这是放假通知。'))
  await sendAlone(house, owner, '通知.txt', '元旦放假三天')
  expect(told()[0]).toContain('先看文件是什么')
  // The advice names contract_review.report with a dot, by which fitting finds the tool; the model
  // is told the name with a dash.
  const tools = asked.at(-1)?.tools?.map((tool) => tool.function.name)
  expect(tools).toEqual(expect.arrayContaining(['propose_journal_entry', 'contract_review-report']))
})
