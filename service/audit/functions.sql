-- What was done stays as it was written, also for the service's own code.
create or replace function keep_trail() returns trigger language plpgsql as $$
declare
  open_for text := coalesce(current_setting('app.log_open_for', true), '');
begin
  if tg_op = 'DELETE' and open_for = 'company' then return old; end if;
  if tg_op = 'UPDATE' and open_for = 'person' and tg_table_name = 'audit_logs'
    and to_jsonb(new) - 'entity_description' = to_jsonb(old) - 'entity_description' then return new; end if;
  raise exception 'rows of % stay as they are', tg_table_name;
end $$;
create or replace trigger audit_logs_kept before update or delete on audit_logs
  for each row execute function keep_trail();
create or replace trigger agent_audit_events_kept before update or delete on agent_audit_events
  for each row execute function keep_trail();

-- A sealed snapshot, its files, and the evidence that it names.
create or replace trigger audit_snapshots_kept before update or delete on audit_snapshots
  for each row when (old.status = 'sealed') execute function keep_trail();
create or replace trigger audit_snapshot_files_kept before update or delete on audit_snapshot_files
  for each row execute function keep_trail();
create or replace trigger pinned_evidence_kept before update or delete on file_links
  for each row when (old.kind = 'audit_snapshot') execute function keep_trail();

create or replace function refuse_late_files() returns trigger language plpgsql as $$
begin
  if exists (
    select from audit_snapshots
    where workspace_id = new.workspace_id and id = new.snapshot_id and status = 'sealed'
  ) then
    raise exception 'a sealed snapshot takes no more files';
  end if;
  return new;
end $$;
create or replace trigger audit_snapshot_files_late before insert on audit_snapshot_files
  for each row execute function refuse_late_files();
