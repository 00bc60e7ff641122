/*
 * Runs the whole tax calendar page against stubbed service routes and checks both what is shown
 * and what is sent. The helper open mounts it as an operator who may manage rules, with a Toaster
 * so that messages can be found. The tests cover adding a month, saving after a colleague's
 * change, and importing good and faulty documents.
 */
import { fireEvent, screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { accountingDay, yearOf } from '#domain/dates.ts'
import TaxCalendarAdmin from './tax-calendar-page.tsx'

// Swallows what is written to console.error, for each test anew.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

/**
 * The page opens on the current year, so the fixtures and expected dates follow it and no year is
 * fixed.
 */
const year = yearOf(accountingDay(new Date()))
/**
 * Fits months 1 to 9 only, since the zero in the date is written out: month 3 gives "-03-15".
 * January alone is quarterly.
 */
const period = (month: number) => ({
  id: `p${month}`,
  year,
  month,
  due_date: `${year}-0${month}-15`,
  is_quarterly: month === 1,
  note: null,
  source: 'official',
})

/**
 * Answers given by a test are spread last and replace the defaults, under which January and March
 * have a deadline and there are no events.
 */
function open(answers: Parameters<typeof serve>[0] = {}) {
  const sent = serve({
    'GET /api/admin/tax-calendar/periods': () => json({ periods: [period(1), period(3)] }),
    'GET /api/admin/tax-calendar/events': () => json({ events: [] }),
    ...answers,
  })
  // Without a code that allows saving periods, the page would show no buttons to press.
  const { user } = openScreen(
    <OperatorContext value={{ isSuper: false, codes: ['rules:read', 'rules:manage'] }}>
      <TaxCalendarAdmin />
      <Toaster />
    </OperatorContext>,
  )
  return { sent, user }
}

it('adds the first month that lacks a day, and never moves a record to another month', async () => {
  const { sent, user } = open({ 'POST /api/admin/tax-calendar/periods': () => json(period(2)) })
  await user.click(await screen.findByRole('button', { name: '编辑 1 月' }))
  // An existing record's month is locked.
  expect(screen.getByRole<HTMLButtonElement>('combobox', { name: '月份' }).disabled).toBe(true)
  await user.click(screen.getByRole('button', { name: '取消' }))

  await user.click(screen.getByRole('button', { name: '新增' }))
  const dialog = within(screen.getByRole('dialog', { name: '新增月度税期' }))
  // January and March are taken, so February is the first free month.
  expect(dialog.getByRole('combobox', { name: '月份' }).textContent).toBe('2 月')
  // February isn't a month for quarterly filing, so the box can't be ticked.
  expect(dialog.getByRole<HTMLButtonElement>('checkbox').disabled).toBe(true)
  await user.click(dialog.getByRole('button', { name: '保存' }))
  expect(await screen.findByText('已保存')).toBeTruthy()
  // The untouched form sends the proposed 15th, and its empty note goes out as null. A null seen
  // marks the record as new.
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({
    year,
    month: 2,
    due_date: `${year}-02-15`,
    is_quarterly: false,
    note: null,
    seen: null,
  })
})

it("keeps what was typed over a colleague's save, and saves it on top of that", async () => {
  const theirs = { ...period(1), due_date: `${year}-01-20` }
  // What the stubbed service holds; the first save swaps it for the colleague's version.
  let stored = period(1)
  const { sent, user } = open({
    'GET /api/admin/tax-calendar/periods': () => json({ periods: [stored] }),
    'POST /api/admin/tax-calendar/periods': () => {
      // Compares by identity: the first POST finds the old record, stores theirs and answers 409,
      // and the second finds theirs and succeeds.
      if (stored === theirs) return json(theirs)
      stored = theirs
      return json({ code: 'CHANGED_MEANWHILE', message: '其他人已保存' }, 409)
    },
  })
  await user.click(await screen.findByRole('button', { name: '编辑 1 月' }))
  await user.type(screen.getByRole('textbox', { name: '备注' }), '春节顺延')
  await user.click(screen.getByRole('button', { name: '保存' }))
  // Waits until the refreshed list has brought their date. Saving sooner could send the old record
  // as seen.
  await screen.findByText(theirs.due_date)
  await user.click(screen.getByRole('button', { name: '保存' }))
  expect(await screen.findByText('已保存')).toBeTruthy()
  // Two saves were sent, and only the later one is of interest.
  const last = sent.findLast(({ method }) => method === 'POST')
  // The untouched deadline takes their value, the typed note stays, and seen is now their record.
  expect(last?.body).toMatchObject({ due_date: theirs.due_date, note: '春节顺延', seen: theirs })
})

it('imports only an object, counts what was added and what was changed, and lists faults', async () => {
  // Read at each request, so flipping it later turns the same route from success to refusal.
  let isFine = true
  // Added and changed rows are summed in the message: 1 + 2 periods and 0 + 4 events give "3 月度 +
  // 4".
  const counts = { periods_inserted: 1, periods_updated: 2, periods_skipped: 0, events_skipped: 0 }
  const report = { ok: true, ...counts, events_inserted: 0, events_updated: 4, regenerated_tasks: 9 }
  const issues = [{ section: 'monthly_periods', index: 0, field: 'due_date', message: '日期有误' }]
  const { sent, user } = open({
    'POST /api/admin/tax-calendar/bulk-import': () =>
      isFine
        ? json({ ...report, skipped_reasons: [] })
        : json({ code: 'VALIDATION_ERROR', message: '有误', issues }, 422),
  })
  await user.click(await screen.findByRole('button', { name: '批量导入 JSON' }))
  const send = async (document: string) => {
    // Set in one change event, because user.type would read the braces and brackets of JSON as key
    // codes.
    fireEvent.change(screen.getByRole('textbox', { name: 'JSON 数据' }), { target: { value: document } })
    await user.click(screen.getByRole('button', { name: '提交导入' }))
  }
  await send('[1]')
  expect(await screen.findByText('需要一个 JSON 对象')).toBeTruthy()
  // The list was stopped in the browser, before any request.
  expect(sent.some(({ method }) => method === 'POST')).toBe(false)
  await send('{ "year": 0 }')
  expect(await screen.findByText('3 月度 + 4 特殊事项已写入')).toBeTruthy()
  // The 0 was replaced by the year chosen on the page.
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ year })
  isFine = false
  await send('{ "year": 2027 }')
  // The 422 appears as a list of faults, with the first entry counted as #0.
  expect(await screen.findByText('[monthly_periods#0] due_date: 日期有误')).toBeTruthy()
})
