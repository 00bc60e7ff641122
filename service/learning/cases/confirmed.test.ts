/*
 * Tests learning from two things that people confirm: a submitted expense claim and a confirmed
 * contract review. Each test checks that there is no case before the confirmation, one after it,
 * and what becomes of it when the claim is rejected or the review deleted.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { jobs } from '../../jobs.ts'
import { contractFile, contractTexts } from '../../legal/review/samples/files.ts'
import type { Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'
import { learnText } from './cases.ts'

const house = await openHouse()
const { request } = house

async function casesOf(company: Company) {
  // A confirmation only queues the text, so the job must run before the summary can be read.
  await runJobsDue(house.service, [learnText])
  return (await request('GET /api/workspace-learning', company)).body.cases
}

it('learns from a claim that was submitted, until it is turned down', async () => {
  const company = await house.owner()
  const employee = await house.memberOf(company.workspaceId, 'employee')
  const { categories } = (await request('POST /api/expense-categories/initialize', company)).body
  const item = { category_id: categories[0].id, expense_date: '2026-12-20', amount: '553.5', description: '打车 35 元' }
  const { body: claim } = await request('POST /api/expense-claims', employee, {
    title: '测试去上海 3 天',
    items: [item],
  })
  // A claim that is merely a draft teaches nothing.
  expect(await casesOf(company)).toEqual([])
  expect((await request(`POST /api/expense-claims/${claim.id}/submit`, employee)).status).toBe(200)
  // The 3 days and the 35 yuan are hidden like the name at the start. The item's amount of 553.5
  // doesn't enter the summary at all.
  const learnt = {
    summary: `…去上海 … 天；${categories[0].display_name}：打车 … 元`,
    source_action: 'expense_claim_submitted',
    lifecycle_state: 'active',
  }
  expect(await casesOf(company)).toMatchObject([learnt])
  await request(`POST /api/expense-claims/${claim.id}/reject`, company, { reason: '缺少发票' })
  // The summary survives the rejection; only the state changes.
  expect(await casesOf(company)).toMatchObject([{ ...learnt, lifecycle_state: 'disabled' }])
})

it('learns from a contract review that was confirmed, until it is deleted', async () => {
  const company = await house.owner()
  const form = new FormData()
  form.set('file', await contractFile(contractTexts[0] ?? '', 'docx'))
  const { url } = (await request('POST /api/storage/upload', company, form)).body
  const question = { question: '请审查这份合同', module: 'contract_review', attachment_urls: [url] }
  const { review_id: id } = (await request('POST /api/agent/chat', company, question)).body
  // All jobs run here, not just the learning one, since the review has to be finished before it
  // can be confirmed.
  await runJobsDue(house.service, jobs)
  expect(await casesOf(company)).toEqual([])
  expect((await request(`POST /api/contract-reviews/${id}/confirm`, company, {})).status).toBe(200)
  expect(await casesOf(company)).toMatchObject([
    { summary: expect.stringMatching(/合同.*高风险/), source_action: 'contract_review_confirmed' },
  ])
  expect((await request(`DELETE /api/contract-reviews/${id}`, company)).status).toBe(200)
  // Unlike a rejected claim, a deleted review leaves no case behind.
  expect(await casesOf(company)).toEqual([])
})
