/*
 * Runs the US intake page against a faked service, from typing and pressing to the bodies that are
 * sent. Each test opens the page through `open`, which serves default answers that a test can
 * replace route by route. The tests then compare what the fields and messages show, what was sent
 * with PUT, and whether the shell counts the work as unsaved. Much of it turns on timing: a
 * profile that comes late, one that a colleague changes between reading and saving, or a change of
 * the tax year.
 */
import { screen, waitFor } from '@testing-library/react'
import { expect, it, onTestFinished, vi } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { hasUnsavedWork } from '#client/shell/unsaved-work.ts'
import USTaxIntakePage from './us-tax-intake-page.tsx'

/**
 * A row that the schema accepts, so a test that needs a faulty one changes a single field of it,
 * as `amount_usd: -1` does below.
 */
const row = {
  date: '2026-01-15',
  counterparty: 'CN Parent Co',
  category: 'loan',
  direction: 'inbound',
  amount_usd: 10000,
}
/**
 * The confirmation isn't part of what is stored, so a test that wants a result has to click it
 * even when this profile is served.
 */
const stored = {
  legal_name: 'Cloudrise LLC',
  owner_country: 'SG',
  ein_status: 'issued',
  has_us_source_income: false,
  has_related_party_transactions: true,
  related_party_transactions: [row],
}

/**
 * `answers` is spread last, so a route given by a test replaces the default one. By default
 * nothing is stored yet, and a save is answered with `stored` whatever was sent.
 */
function open(answers: Parameters<typeof serve>[0], company_type: string | null = 'us_llc') {
  const sent = serve({
    'GET /api/us-tax/profile': () => json({ profile: null }),
    'PUT /api/us-tax/profile': () => json({ profile: stored }),
    ...answers,
  })
  const page = (
    <AuthProvider>
      <USTaxIntakePage />
    </AuthProvider>
  )
  const company = { jurisdiction_profile: { jurisdiction: 'US' }, company_type }
  // Filters `sent` anew at each call, so the same function tells what has been saved before and
  // after a press.
  const saved = () => sent.filter(({ method }) => method === 'PUT').map(({ body }) => body)
  return { ...openScreen(page, ['tax:manage'], { company }), saved }
}
/**
 * Finds the button and leaves the click to the caller, as in `user.click(press('中文'))`.
 */
const press = (name: string) => screen.getByRole('button', { name })
const confirmation = () => screen.getByLabelText(/an LLC formed in Wyoming, its one owner is foreign/)
const name = () => screen.getByLabelText<HTMLInputElement>('Legal name')

it('fills in what is stored, but never over what was typed meanwhile', async () => {
  // The executor of `late` runs at once and puts the real resolver in here, so the test decides
  // when the stored profile arrives: after the typing.
  let answer = (_: Response) => {}
  const late = new Promise<Response>((resolve) => {
    answer = resolve
  })
  // The page reads the profile again when it saves, and the body of a response can be read just
  // once, so each request gets its own clone of the late answer.
  const { user, saved } = open({ 'GET /api/us-tax/profile': async () => (await late).clone() })
  await user.click(confirmation())
  await user.type(name(), 'Typed LLC')
  answer(json({ profile: stored }))
  const rows = await screen.findByLabelText<HTMLTextAreaElement>(/JSON/)
  expect(name().value).toBe('Typed LLC')
  // Compared after parsing, so the layout that `textOfRows` gives to the text doesn't matter here.
  expect(JSON.parse(rows.value)).toEqual([row])

  await user.click(press('Assess obligations'))
  expect(await screen.findByText('Ready for a filing draft')).toBeTruthy()
  expect(await screen.findByText('Saved to your workspace')).toBeTruthy()
  // The name is the typed one and the country the stored one: typed answers are laid over the
  // stored ones field by field, not as a whole.
  expect(saved()).toMatchObject([
    { legal_name: 'Typed LLC', owner_country: 'SG', formation_date: null, related_party_transactions: [row] },
  ])
  // The stored profile had this switched on, so the click turns it off. The rows stay among the
  // form's values, but `readIntake` sends an empty list while it is off.
  await user.click(screen.getByLabelText('Related-party transactions this year'))
  await user.click(press('Assess obligations'))
  await waitFor(() => expect(saved()[1]).toMatchObject({ related_party_transactions: [] }))
})

it('sends what nobody has typed as a colleague has left it, and asks before what was typed is lost', async () => {
  // The route looks at this variable at each request, so giving it a new value plays the colleague
  // who saves meanwhile.
  let profile = stored
  const { user, saved } = open({ 'GET /api/us-tax/profile': () => json({ profile }) })
  await waitFor(() => expect(name().value).toBe('Cloudrise LLC'))
  expect(hasUnsavedWork()).toBe(false)
  await user.type(name(), ' II')
  expect(hasUnsavedWork()).toBe(true)
  await user.click(confirmation())
  // Changed after the form was filled with 'SG'. Saving first reads the profile again and lays
  // just the typed name over it, so 'HK' goes out.
  profile = { ...stored, owner_country: 'HK' }
  await user.click(press('Assess obligations'))
  expect(await screen.findByText('Saved to your workspace')).toBeTruthy()
  expect(saved()).toMatchObject([{ legal_name: 'Cloudrise LLC II', owner_country: 'HK' }])
  // After the save only the confirmation is left as typed, and that same object is noted as saved,
  // so nothing counts as unsaved.
  expect(hasUnsavedWork()).toBe(false)
})

it('keeps what was typed beside what a colleague has saved in the same field, and says so', async () => {
  let profile = stored
  // The PUT route names `saved` within its own declaration. That works because the route runs
  // after a press, when `open` has long returned.
  const { user, saved } = open({
    'GET /api/us-tax/profile': () => json({ profile }),
    'PUT /api/us-tax/profile': () =>
      saved().length > 1 ? json({ profile }) : json({ code: 'CHANGED_MEANWHILE', message: '刚被其他人修改' }, 409),
  })
  await waitFor(() => expect(name().value).toBe('Cloudrise LLC'))
  await user.type(name(), ' II')
  await user.click(confirmation())
  profile = { ...stored, legal_name: 'Cloudrise Holdings LLC' }
  await user.click(press('Assess obligations'))
  expect(await screen.findByText(/^A colleague has changed this meanwhile/)).toBeTruthy()
  expect(screen.getByText(/Saved by a colleague meanwhile: Cloudrise Holdings LLC/)).toBeTruthy()
  expect(name().value).toBe('Cloudrise LLC II')
  await user.click(press('Assess obligations'))
  // `seen` is what the page had read before the press. The first save was refused, but its fresh
  // read had already brought in the colleague's profile, so the second press sends that one as
  // seen.
  await waitFor(() => expect(saved()).toMatchObject([{ seen: stored }, { seen: profile }]))
})

it('says what is wrong with the rows, in both languages, and sends nothing', async () => {
  const { user, saved } = open({})
  await user.click(confirmation())
  await user.type(name(), 'Cloudrise LLC')
  await user.click(screen.getByLabelText('Related-party transactions this year'))
  const rows = screen.getByLabelText(/JSON/)
  // Each text gets one step further: 'oops' doesn't parse; '{}' parses but is no list, so the path
  // of the issue has no row number; the last is a list whose entry at index 1 has a bad amount,
  // which is told as row 2.
  for (const [text, message] of [
    ['oops', /not valid JSON/],
    ['{}', /one list in square brackets/],
    [JSON.stringify([row, { ...row, amount_usd: -1 }]), /Row 2 is not right: compare amount_usd/],
  ] as const) {
    await user.clear(rows)
    await user.click(rows)
    // Pasted and not typed, because `user.type` reads brackets and braces as key descriptions.
    // `paste` goes to the focused element, hence the click before it.
    await user.paste(text)
    await user.click(press('Assess obligations'))
    expect(screen.getByText(message)).toBeTruthy()
  }
  // A fault carries a function of the locale and not a finished text, so its message changes
  // language without another press.
  await user.click(press('中文'))
  expect(screen.getByText(/第 2 笔有误.*amount_usd/)).toBeTruthy()
  expect(saved()).toEqual([])
})

it('keeps the assessment when saving fails, and says so in the language of the page', async () => {
  const refusal = { code: 'FORBIDDEN', reason_code: 'PERMISSION_NOT_GRANTED', message: '当前角色没有该操作的权限' }
  const { user } = open({ 'PUT /api/us-tax/profile': () => json(refusal, 403) })
  await user.click(confirmation())
  await user.type(name(), 'Cloudrise LLC')
  await user.click(press('Assess obligations'))
  expect(await screen.findByText(/Your role in this company does not allow this/)).toBeTruthy()
  // The assessment is set before the PUT goes out, so a refusal doesn't take it away.
  expect(screen.getByText('Wyoming annual report')).toBeTruthy()
  await user.click(press('中文'))
  expect(screen.getByText('当前角色没有该操作的权限')).toBeTruthy()
})

it('never writes over a profile that it could not read', async () => {
  const { user, saved } = open({ 'GET /api/us-tax/profile': () => json({ code: 'FORBIDDEN', message: '无权限' }, 403) })
  await user.click(confirmation())
  await user.type(name(), 'Cloudrise LLC')
  await user.click(press('Assess obligations'))
  expect(await screen.findByText('Your answers are not saved')).toBeTruthy()
  // Saving begins with a fresh read that throws when it fails, so the PUT isn't reached.
  expect(saved()).toEqual([])
})

it('shows no result before somebody has said that it is such a company, nor for any other type', async () => {
  const { user, saved, unmount } = open({})
  await user.type(name(), 'Cloudrise LLC')
  await user.click(press('Assess obligations'))
  expect(screen.getByText(/for any other company there is no result/)).toBeTruthy()
  await user.click(confirmation())
  await user.click(press('Assess obligations'))
  expect(await screen.findByText('Wyoming annual report')).toBeTruthy()
  // Takes the confirmation back. The result goes at once, without a press, since the hook hands
  // out an assessment only while this is ticked.
  await user.click(confirmation())
  expect(screen.queryByText('Wyoming annual report')).toBeNull()
  expect(saved()).toHaveLength(1)
  // The first page has to go before the second opens, or its button would still be found by the
  // last check.
  unmount()

  open({}, 'us_c_corporation')
  expect(screen.getByText(/registered here as another type, so no result is shown/)).toBeTruthy()
  expect(screen.queryByRole('button', { name: 'Assess obligations' })).toBeNull()
})

it("opens in spring with last year's transactions, and keeps what was typed for each year", async () => {
  // Only `Date` is faked, so that the waiting of the testing library still runs on real timers. In
  // February 2027 the page proposes 2026.
  vi.useFakeTimers({ now: new Date('2027-02-01T17:00:00Z'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { user, saved } = open({
    'GET /api/us-tax/profile': ({ path }) =>
      json({ profile: path.endsWith('tax_year=2026') ? stored : { ...stored, related_party_transactions: [] } }),
  })
  const rows = () => screen.findByLabelText<HTMLTextAreaElement>(/JSON/)
  const choose = async (year: string) => {
    await user.click(screen.getByLabelText('Tax year'))
    await user.click(await screen.findByRole('option', { name: year }))
  }
  expect(JSON.parse((await rows()).value)).toEqual([row])
  expect(screen.getByLabelText('Related-party transactions in 2026')).toBeTruthy()
  await user.type(name(), ' II')
  await choose('2027')
  await waitFor(async () => expect((await rows()).value).toBe(''))
  // Nothing was typed for 2027 yet, so `chooseYear` takes the typed name along, but would leave
  // behind rows and the two yes-or-no answers about the year.
  expect(name().value).toBe('Cloudrise LLC II')
  await user.click(screen.getByLabelText('US-source income this year'))
  await choose('2026')
  // The click above was for 2027 alone; 2026 comes back with its own answers.
  expect(screen.getByLabelText<HTMLInputElement>('US-source income in 2026').ariaChecked).toBe('false')
  await user.click(confirmation())
  await user.click(press('Assess obligations'))
  await waitFor(() => expect(saved()).toMatchObject([{ tax_year: 2026, related_party_transactions: [row] }]))
  // Only 2026 has been saved. What was typed for 2027 still waits.
  expect(hasUnsavedWork()).toBe(true)
})
