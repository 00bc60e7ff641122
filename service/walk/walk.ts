/*
 * Makes tests out of a list of endpoints, trying on each the refusals that its access and body
 * call for. One house serves them all, with callers who lack a token, a membership, a permission
 * or a console code. Every try goes through `expectRefusal`, which checks the status, the form of
 * the error and, by means of database triggers, that no watched table was written to.
 */
import type pg from 'pg'
import { expect, it } from 'vitest'
import { ConsoleCodes } from '#domain/admin/codes.ts'
import { type Endpoint, isForConsole, needsNoWorkspace } from '#domain/endpoint.ts'
import { permissionsOfRole, SystemRoles } from '#domain/permissions.ts'
import type { Served } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { openHouse } from '../testing/house.ts'

const needsWorkspace = ({ access }: Endpoint) => !needsNoWorkspace(access)
/**
 * An endpoint with a body gets an empty object, so a wrong caller must be refused with 401 or 403
 * before the missing fields are.
 */
const bodyOf = ({ body }: Endpoint) => (body === undefined ? undefined : {})

/** A company with its people and strangers, who knock at the doors of the service. */
async function openVisitedHouse() {
  const house = await openHouse()
  const outsider = await house.person()
  const owner = await house.owner()
  const operator = await house.operator()
  /** For what every system role may do: somebody whose role the company has left without any permission. */
  const powerless = await house.memberOf(owner.workspaceId, 'viewer')
  // Makes a role with an empty list of permissions and moves the member to it, changing the role's
  // name and id together.
  await house.superuser.query(
    `with role as (insert into workspace_roles (workspace_id, id, name, permissions)
       values ($1, gen_random_uuid(), 'powerless', '{}') returning id)
     update workspace_members set role = 'powerless', role_id = (select id from role) where workspace_id = $1 and user_id = $2`,
    [owner.workspaceId, powerless.id],
  )

  // The workspace is filled in first, since the second pattern would match `:workspace_id` too and
  // put a random id there. Other parameters get a new id that belongs to no record.
  const address = ({ method, path }: Endpoint) =>
    `${method} ${path.replace(':workspace_id', owner.workspaceId).replace(/:\w+/g, newId())}`

  await noteWrites(house.superuser)

  async function expectRefusal(
    endpoint: Endpoint,
    caller: Parameters<typeof house.request>[1],
    body: unknown,
    statuses: number[],
  ) {
    // Tests add members and operators before they ask, and the triggers note those writes too, so
    // the list is emptied right before the request.
    await house.superuser.query('delete from written')
    const answer = await house.request(address(endpoint), caller, body)
    expect(statuses, JSON.stringify(answer.body)).toContain(answer.status)
    // The message must hold at least one Chinese character, so a bare English error fails here.
    expect(answer.body).toMatchObject({ code: expect.any(String), message: expect.stringMatching(/[一-鿿]/) })
    expect((await house.superuser.query('select * from written')).rows).toEqual([])
  }

  return { house, outsider, owner, operator, powerless, expectRefusal }
}

/** From now on `written` names every table to which somebody writes, but for those with the traces of refusals. */
const noteWrites = (superuser: pg.Client) =>
  superuser.query(`
    create table written (name text);
    create function note_write() returns trigger language plpgsql security definer as
      $$ begin insert into written values (tg_table_name); return null; end $$;
    do $$ declare name text; begin
      for name in select relname from pg_class where relkind = 'r' and relnamespace = 'public'::regnamespace
        and relname not in ('audit_logs', 'attempts', 'written')
      loop
        execute format('create trigger note_write after insert or update or delete on %I for each row execute function note_write()', name);
      end loop;
    end $$`)

/** Tries what every endpoint must refuse, and that nothing is written then. */
export async function walk(routes: Served[]): Promise<void> {
  const { house, outsider, owner, operator, powerless, expectRefusal } = await openVisitedHouse()
  const endpoints = routes.map(({ endpoint }) => endpoint)

  it.each(endpoints.filter(({ access }) => access !== 'anyone').map((endpoint) => [endpoint.route, endpoint]))(
    '%s refuses a caller without a token',
    (_, endpoint) => expectRefusal(endpoint, undefined, bodyOf(endpoint), [401]),
  )

  // The outsider has a valid token but names the owner's workspace, so only the missing membership
  // can stop the request.
  it.each(endpoints.filter(needsWorkspace).map((endpoint) => [endpoint.route, endpoint]))(
    "%s refuses another company's workspace",
    (_, endpoint) => expectRefusal(endpoint, { ...outsider, workspaceId: owner.workspaceId }, bodyOf(endpoint), [403]),
  )

  it.each(
    endpoints
      .filter((endpoint) => needsWorkspace(endpoint) && endpoint.access !== 'member')
      .map((endpoint) => [endpoint.route, endpoint]),
  )('%s refuses a member without the permission', async (_, endpoint) => {
    // `access` may be one code or a list; wrapping and flattening makes a list of either.
    const codes: readonly string[] = [endpoint.access].flat()
    // Takes the first system role that has none of the codes. If every role has at least one of
    // them, the powerless member steps in.
    const role = SystemRoles.find((name) => !permissionsOfRole(name).some((code) => codes.includes(code)))
    const member = role ? await house.memberOf(owner.workspaceId, role) : powerless
    await expectRefusal(endpoint, member, bodyOf(endpoint), [403])
  })

  const ofConsole = endpoints.filter(({ access }) => isForConsole(access))
  it.each(ofConsole.map((endpoint) => [endpoint.route, endpoint]))(
    '%s refuses people without a role in the console',
    (_, endpoint) => expectRefusal(endpoint, owner, bodyOf(endpoint), [403]),
  )

  it.each(ofConsole.filter(({ access }) => access !== 'operator').map((endpoint) => [endpoint.route, endpoint]))(
    '%s refuses an operator without its code',
    async (_, endpoint) => {
      const codes: readonly string[] = [endpoint.access].flat()
      // This operator has all console codes but those of the endpoint, which shows that no other
      // code opens it.
      const lacking = await house.operator(...ConsoleCodes.filter((code) => !codes.includes(code)))
      await expectRefusal(endpoint, lacking, bodyOf(endpoint), [403])
    },
  )

  it.each(endpoints.filter(({ body }) => body !== undefined).map((endpoint) => [endpoint.route, endpoint]))(
    '%s refuses a malformed body',
    async (_, endpoint) => {
      // Broken JSON, and two values that parse but aren't objects with fields.
      for (const body of ['{"broken', 'null', '[]']) {
        // A body that the schema accepts is no malformed one and is passed over. The broken text
        // can't be parsed here, so `null` is tried in its place: a schema that accepts `null`
        // skips both.
        if (
          typeof endpoint.body === 'object' &&
          endpoint.body.safeParse(JSON.parse(body === '{"broken' ? 'null' : body)).success
        )
          continue
        const caller = isForConsole(endpoint.access) ? operator : owner
        // The caller is one who may come in, so that the body is what gets refused.
        await expectRefusal(endpoint, endpoint.access === 'anyone' ? undefined : caller, body, [400, 422])
      }
    },
  )
}
