/*
 * Drives contract and legal reminders through the HTTP routes and the job runner. The tests share
 * one house and its clock, which stands still until the third test moves it on to 2026-12-26; the
 * fourth then runs at that later time. Each test takes a company of its own, so rows of one do not
 * show up in another.
 */
import { expect, it } from 'vitest'
import type { ContractReminder } from '#domain/legal/reminders/api.ts'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { jobs } from '../../jobs.ts'
import { bankOf } from '../../testing/bank.ts'
import type { Company } from '../../testing/books.ts'
import { contractsOf, payments } from '../../testing/contracts.ts'
import { openHouse } from '../../testing/house.ts'
import type { StoredContract } from '../contracts/happenings.ts'

/* It is noon on 2026-12-23. */
const house = await openHouse()
const { agree, change, apply } = contractsOf(house)
const day = 86_400_000

const remindersOf = async (company: Company, { id }: StoredContract): Promise<ContractReminder[]> =>
  (await house.request(`GET /api/contract-reminders?contract_id=${id}`, company)).body.reminders
const daysOf = async (company: Company, contract: StoredContract) =>
  (await remindersOf(company, contract)).map(({ remind_at, days_before }) => [remind_at, days_before])
/**
 * Undefined days drop out of the JSON body, so the API's default applies; in the first test it
 * adds a reminder on the day of the end.
 */
const generate = (company: Company, { id }: StoredContract, days?: number[]) =>
  house.request('POST /api/contract-reminders/auto-generate', company, { contract_id: id, days_before: days })
const deadlinesOf = async (company: Company) =>
  (await house.request('GET /api/legal-reminders', company)).body.items.map((item: Record<string, string>) => [
    item.due_date,
    item.title,
    item.status,
  ])

/**
 * Notices made at the same instant are ordered by title, which keeps the result stable.
 */
const newsOf = async (company: Company) => {
  const { rows } = await house.superuser.query(
    `select title, metadata from notifications where user_id = $1 and type = 'contract_reminder' order by created_at, title`,
    [company.id],
  )
  return rows
}

it('reminds of an end on the chosen days, moves with it, and keeps silent about drafts and ended contracts', async () => {
  const company = await house.owner()
  const contract = await agree(company, { expiryDate: '2027-01-10' })
  // Thirty days before is over.
  expect(await daysOf(company, contract)).toEqual([['2027-01-03', 7]])
  // Asked twice on purpose: the second call must neither double the rows nor fail on them.
  await generate(company, contract)
  await generate(company, contract)
  expect(await daysOf(company, contract)).toEqual([
    ['2027-01-03', 7],
    ['2027-01-10', 0],
  ])

  // The 7 came from the old alert days and goes, while the 0 was added by generate and moves to
  // the new end. Sixty days before 2027-03-31 is 2027-01-30.
  const longer = await change(company, contract, { expiryDate: '2027-03-31', alertDays: [60] })
  expect(await daysOf(company, contract)).toEqual([
    ['2027-01-30', 60],
    ['2027-03-31', 0],
  ])
  expect(await deadlinesOf(company)).toEqual([['2027-03-31', '合同到期：办公室租赁合同', 'pending']])
  // Ending the contract clears its pending reminders and its pending deadline alike.
  const ended = await change(company, longer, { status: 'terminated', terminatedOn: '2026-12-23' })
  expect([await daysOf(company, contract), await deadlinesOf(company)]).toEqual([[], []])
  expect((await generate(company, ended)).body.message).toContain('生效中')

  // A draft is given neither end nor payment reminders; making it active lays both. The payment of
  // 2027-01-31 is announced three days ahead, on 2027-01-28, and has no days_before.
  const draft = await agree(company, { status: 'draft', expiryDate: '2027-12-31' }, payments(['100', '2027-01-31']))
  expect(await daysOf(company, draft)).toEqual([])
  await change(company, draft, { status: 'active' })
  expect(await daysOf(company, draft)).toEqual([
    ['2027-01-28', null],
    ['2027-12-01', 30],
    ['2027-12-24', 7],
  ])
})

it('refuses what can never be sent, and takes a second cancelling for done', async () => {
  const company = await house.owner()
  const endless = await agree(company)
  expect((await generate(company, endless)).body.message).toContain('没有到期日')
  // The end is already over on 2026-12-23, so no chosen day can lie ahead.
  const over = await agree(company, { expiryDate: '2026-12-01' })
  expect((await generate(company, over)).body.message).toContain('已过去')

  const contract = await agree(company, { expiryDate: '2027-12-31' })
  const [reminder] = await remindersOf(company, contract)
  // The second call finds no row and still answers 200.
  const cancel = () => house.request(`DELETE /api/contract-reminders/${reminder?.id}`, company)
  expect([(await cancel()).status, (await cancel()).status]).toEqual([200, 200])
  // Another title brings nothing back that was cancelled.
  await change(company, contract, { remark: '已盖章' })
  // Of the reminders 30 and 7 days ahead one is left. The remark is not among the terms that
  // moveReminders compares, so nothing is laid again.
  expect(await remindersOf(company, contract)).toHaveLength(1)
})

it('tells in time, once, and late rather than never', async () => {
  const company = await house.owner()
  const { openAccount, addLine } = bankOf(house)
  const colleague = await house.memberOf(company.workspaceId, 'member')
  const viewer = await house.memberOf(company.workspaceId, 'viewer')
  // Thirty days before 2027-01-24 is 2026-12-25, which falls in the standstill below. The two
  // payments are announced three days ahead, on 2026-12-25 and 2026-12-26.
  const rent = await agree(
    company,
    { expiryDate: '2027-01-24', alertDays: [30] },
    payments(['100', '2026-12-28'], ['200', '2026-12-29']),
  )
  // Renews itself, and so has two reminders: one on the day of the end and one on the day after,
  // asking for a new end date.
  const licence = await agree(company, {
    title: '软件许可',
    expiryDate: '2026-12-24',
    alertDays: [],
    autoRenewal: true,
    renewalNoticeDays: 0,
  })
  const soon = await agree(company, { title: '保洁合同', expiryDate: '2026-12-27', alertDays: [30, 7] })
  // Both 30 and 7 days before 2026-12-27 are over, yet one reminder is laid for today, four days
  // ahead, so that the end does not pass unannounced.
  expect(await daysOf(company, soon)).toEqual([['2026-12-23', 4]])
  // The calendar of that single day serves to find the obligation of the first payment, whose id
  // is needed for the allocation.
  const { body } = await house.request(`GET /api/compliance-calendar?from=2026-12-28&to=2026-12-28`, company)
  // This bank line covers the payment of 100 in full, so its reminder must later bring no notice.
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-23', '乙公司')
  await apply(company, 'apply_contract_evidence_allocation', {
    obligationId: body.events[0].source_id,
    evidenceType: 'bank_transaction',
    evidenceId: line,
    allocatedAmount: '100',
  })

  await runJobsDue(house.service, jobs)
  const atOnce = [{ title: '合同将在 4 天后到期：保洁合同', metadata: { contract_id: soon.id } }]
  expect(await newsOf(company)).toEqual(atOnce)
  // The service stands still for two days, and wakes up in the night of the third.
  house.clock.now = new Date('2026-12-25T18:00:00Z')
  // 18:00 UTC is 02:00 on 2026-12-26 in China, so the job only puts itself off until daytime.
  await runJobsDue(house.service, jobs)
  expect(await newsOf(company)).toEqual(atOnce)
  // A third of a day is eight hours, which brings the clock to 10:00 there.
  house.later(day / 3)
  await runJobsDue(house.service, jobs)
  // The second run finds the rows already sent and must add nothing.
  await runJobsDue(house.service, jobs)
  // Days count from 2026-12-26: 29 to 2027-01-24 and 3 to 2026-12-29. Missing on purpose are the
  // paid payment and the licence's reminder for its old end.
  const told = [
    ...atOnce,
    { title: '合同将在 29 天后到期：办公室租赁合同', metadata: { contract_id: rent.id } },
    { title: '合同已自动续约：软件许可', metadata: { contract_id: licence.id } },
    {
      title: '应付款将在 3 天后到期：办公室租赁合同',
      metadata: { contract_id: rent.id, obligation_id: expect.any(String) },
    },
  ]
  expect(await newsOf(company)).toEqual(expect.arrayContaining(told))
  // arrayContaining would let extra notices pass, so the number is checked as well.
  expect(await newsOf(company)).toHaveLength(told.length)
  expect(await newsOf(colleague)).toHaveLength(told.length)
  expect(await newsOf(viewer)).toEqual([])
  // The others' sign-ins have ended meanwhile.
  const admin = await house.memberOf(company.workspaceId, 'admin')
  // Both of the licence's reminders count as sent, although only the one after the renewal was put
  // into words.
  expect((await remindersOf(admin, licence)).map(({ status }) => status)).toEqual(['sent', 'sent'])
  expect(await deadlinesOf(admin)).toContainEqual([
    '2026-12-25',
    '合同已自动续约，请填写新的到期日：软件许可',
    'pending',
  ])

  // With its new end it goes on reminding, also on the days that have been used before.
  await change(company, licence, { expiryDate: '2027-12-24' })
  // The sent rows conflict with the new ones on the same daysBefore; because the due date differs,
  // they become pending again.
  expect((await remindersOf(admin, licence)).map(({ status, remind_at }) => [status, remind_at])).toEqual([
    ['pending', '2027-12-24'],
    ['pending', '2027-12-25'],
  ])
})

it('marks legal reminders done, and opens them again when their day moves', async () => {
  const company = await house.owner()
  const contract = await agree(company, { expiryDate: '2027-06-30' })
  // The labour contract ends on the same day, so the owner sees two reminders and the viewer, who
  // may not see such contracts, one.
  await agree(company, { contractType: 'labor', title: '张三', expiryDate: '2027-06-30' })
  const list = async (caller = company, query = '?from=2027-06-30&to=2027-06-30') =>
    (await house.request(`GET /api/legal-reminders${query}`, caller)).body.items
  const viewer = await house.memberOf(company.workspaceId, 'viewer')
  expect(await list()).toHaveLength(2)
  // Taken from the viewer's list, where the labour contract cannot appear, so the id belongs to
  // the ordinary contract.
  const [{ id }] = await list(viewer)
  expect(await list(viewer)).toHaveLength(1)
  expect(await list(company, '?from=2027-07-01')).toEqual([])

  const done = await house.request(`PATCH /api/legal-reminders/${id}`, company, { status: 'done' })
  expect(done.body).toMatchObject({ id, status: 'done' })
  // The title is among the compared terms, so the deadline is written again, but with the same
  // date it stays done.
  const same = await change(company, contract, { title: '新办公室' })
  expect((await list(viewer))[0]).toMatchObject({ title: '合同到期：新办公室', status: 'done' })
  await change(company, same, { expiryDate: '2027-07-31' })
  const [moved] = await list(viewer, '')
  // The id is the one from before: the deadline is updated in place and not replaced by a new row.
  expect(moved).toMatchObject({ id, due_date: '2027-07-31', status: 'pending' })
  const { body } = await house.request('GET /api/compliance-calendar?from=2027-07-31&to=2027-07-31', viewer)
  expect(body.events).toMatchObject([{ source_type: 'legal_reminder', source_id: id, category: 'legal' }])
})
