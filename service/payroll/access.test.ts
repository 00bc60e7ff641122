/*
 * Takes its cases from the GET endpoints in `payrollRoutes`, so the filters below pick up a new
 * endpoint by themselves, and asks them as an employee and as the owner of a Hong Kong company.
 */
import { expect, it } from 'vitest'
import { permissionsOfRole } from '#domain/permissions.ts'
import { newId } from '../core/ids.ts'
import { openHouse } from '../testing/house.ts'
import { payrollRoutes } from './index.ts'

const house = await openHouse()
const owner = await house.owner()
const employee = await house.memberOf(owner.workspaceId, 'employee')
const abroad = await house.owner('HK')

/**
 * Parameters such as `:id` become a new id that no row has, so the refusals expected below must
 * come before a record is looked up.
 */
const addressOf = (path: string) => path.replace(/:\w+/g, newId())
const looks = payrollRoutes.map(({ endpoint }) => endpoint).filter(({ method }) => method === 'GET')
const others = permissionsOfRole('employee').filter((code) => code !== 'payroll:view')
/**
 * `payroll:view` isn't among `others`, so endpoints that rest on that code alone are expected to
 * answer 403.
 */
const isOwn = ({ access }: (typeof looks)[number]) => [access].flat().some((code) => others.includes(code as never))

it.each(looks.filter((endpoint) => !isOwn(endpoint)).map(({ route, path }) => [route, path]))(
  '%s shows an employee nothing of what others are paid',
  async (_, path) => expect((await house.request(`GET ${addressOf(path)}`, employee)).status).toBe(403),
)

it('leaves an employee their own payslips and nothing else', () =>
  expect(looks.filter(isOwn).map(({ route }) => route)).toEqual(['GET /api/payroll-records']))

it.each(looks.filter(({ query }) => !query).map(({ route, path }) => [route, path]))(
  '%s is of no use to companies from elsewhere',
  async (_, path) =>
    expect(await house.request(`GET ${addressOf(path)}`, abroad)).toMatchObject({
      status: 409,
      body: { code: 'JURISDICTION_TAX_MISMATCH' },
    }),
)
