/*
 * Builds one SQL block that forces row level security and creates the policies that go with it.
 * The expressions for workspace and user are pasted in as text, so PostgreSQL works them out at
 * query time from the settings then in force. Parts of the block look in the catalogue for what is
 * already there, which lets it run again after later migrations.
 */
import { noWorkspace } from '../tables.ts'

/**
 * Keeps workspaces apart in the database itself. Runs after every migration: a table with a `workspace_id` can't be
 * without its policy, whoever forgot it. A query then sees the rows of the transaction's workspace and no others.
 */
const currentWorkspace = `(select nullif(current_setting('app.workspace', true), '')::uuid)`
/**
 * With `true` a setting that was never made gives null instead of an error, and a comparison with
 * null lets no row through.
 */
const currentUser = `(select nullif(current_setting('app.user', true), '')::uuid)`

/**
 * Policies on one table are joined by "or": without its test for `noWorkspace`, `to_choose` would
 * add the person's other workspaces to the chosen one. Having no `with check`, `tenant` applies
 * its `using` to written rows too. Existing policies are found by name or by the forced flag, so a
 * changed text here doesn't replace them. The platform part comes last to reach tables secured
 * just above. Deferrable constraints are still checked at once unless a transaction defers them.
 */
export const secureTenants = `
do $secure$
declare
  found text;
  has_platform boolean := exists (select from pg_roles where rolname = 'platform');
begin
  for found in
    select c.relname from pg_class c
    join pg_attribute a on a.attrelid = c.oid and a.attname = 'workspace_id' and not a.attisdropped
    where c.relkind in ('r', 'p') and c.relnamespace = 'public'::regnamespace and not c.relforcerowsecurity
  loop
    execute format('alter table %I enable row level security', found);
    execute format('alter table %I force row level security', found);
    execute format($policy$create policy tenant on %I using (workspace_id = ${currentWorkspace})$policy$, found);
  end loop;

  if not (select relforcerowsecurity from pg_class where oid = 'workspaces'::regclass) then
    alter table workspaces enable row level security;
    alter table workspaces force row level security;
    create policy tenant on workspaces using (id = ${currentWorkspace});
  end if;

  if not exists (select from pg_policy where polname = 'to_choose') then
    -- People see where they are members until they have chosen a workspace: from then on there is only that one.
    drop policy if exists own_membership on workspace_members;
    drop policy if exists own_workspace on workspaces;
    create policy to_choose on workspace_members for select
      using (${currentWorkspace} = '${noWorkspace}' and user_id = ${currentUser});
    create policy to_choose on workspaces for select
      using (${currentWorkspace} = '${noWorkspace}'
        and id in (select workspace_id from workspace_members where user_id = ${currentUser}));
  end if;

  -- A company goes with all its rows at once, in whatever order: references among them are checked at the end.
  for found in
    select format('alter table %s alter constraint %I deferrable', conrelid::regclass, conname) from pg_constraint
    where contype = 'f' and confdeltype = 'a' and not condeferrable and connamespace = 'public'::regnamespace
  loop
    execute found;
  end loop;

  if has_platform then
    grant usage on schema public to platform;
    grant select on all tables in schema public to platform;
    for found in
      select relname from pg_class c where relforcerowsecurity and relnamespace = 'public'::regnamespace
        and not exists (select from pg_policy p where p.polrelid = c.oid and p.polname = 'platform')
    loop
      -- A service that was made to inherit the role must still switch to it before it sees more than one workspace.
      execute format($policy$create policy platform on %I for select to platform using (current_user = 'platform')$policy$, found);
    end loop;
  end if;
end $secure$`
