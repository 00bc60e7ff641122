import type { Endpoint, Endpoints } from '#domain/endpoint.ts'
import { isForOwnPayslips, type PermissionCode } from '#domain/permissions.ts'
import { can, denied, type Member } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { type Served, serve, type Transact } from '../core/http/serve.ts'
import { mainlandCompany } from '../tax/index.ts'

/** Own payslips are opened by `payroll:payslip_view` as well. */
const opens = (member: Member, code: PermissionCode): boolean =>
  can(member, code) && !isForOwnPayslips(member.role, code)

/** Whether somebody may see what others are paid. */
export const seesPayroll = (member: Member): boolean => opens(member, 'payroll:view')

async function admit(db: Db, { access }: Endpoint, member: Member, rules?: string): Promise<void> {
  const codes = [access].flat() as PermissionCode[]
  if (!codes.some((code) => opens(member, code))) throw denied('PERMISSION_NOT_GRANTED')
  await mainlandCompany(db, rules)
}

type Given = { member: Member } & ({ db: Db } | { transact: Transact })
type Work = (given: Given) => unknown

/**
 * Binds endpoints about people's pay to their handlers, as `serve` does. It turns away whom the permission alone would
 * let in, and companies from elsewhere, who hear which `rules` aren't theirs.
 */
const servingUnder =
  (rules?: string) =>
  <C extends Endpoints>(endpoints: C, handlers: Parameters<typeof serve<C>>[1]): Served[] => {
    const guarded = Object.entries(endpoints).map(([name, endpoint]) => {
      const handler = handlers[name] as unknown as Work | { apart: Work }
      const guard =
        (work: Work): Work =>
        async (given) => {
          if ('db' in given) await admit(given.db, endpoint, given.member, rules)
          else await given.transact((db) => admit(db, endpoint, given.member, rules))
          return work(given)
        }
      return [name, 'apart' in handler ? { apart: guard(handler.apart) } : guard(handler)]
    })
    return serve(endpoints, Object.fromEntries(guarded))
  }

export const servePayroll = servingUnder()
export const serveLaborContracts = servingUnder('劳动合同规则')
