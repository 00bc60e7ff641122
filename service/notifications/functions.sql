-- Whoever may have lost access is looked at again by their open sockets, whatever took it away.
create or replace function signal_access() returns trigger language plpgsql as $$
begin
  perform pg_notify('signals', 'access ' || (to_jsonb(old) ->> tg_argv[0]));
  return null;
end $$;
create or replace trigger sessions_ended after update of ended_at on sessions
  for each row when (new.ended_at is not null) execute function signal_access('user_id');
create or replace trigger users_banned after update of banned_at on users
  for each row when (new.banned_at is not null) execute function signal_access('id');
create or replace trigger workspace_members_changed after update or delete on workspace_members
  for each row execute function signal_access('user_id');

create or replace function signal_members() returns trigger language plpgsql as $$
begin
  perform pg_notify('signals', 'access ' || user_id) from workspace_members where workspace_id = new.id;
  return null;
end $$;
create or replace trigger workspaces_suspended after update of suspended_at on workspaces
  for each row when (new.suspended_at is not null) execute function signal_members();

create or replace function signal_role_holders() returns trigger language plpgsql as $$
begin
  perform pg_notify('signals', 'access ' || user_id) from workspace_members
    where workspace_id = new.workspace_id and role_id = new.id;
  return null;
end $$;
create or replace trigger workspace_roles_changed after update on workspace_roles
  for each row execute function signal_role_holders();
