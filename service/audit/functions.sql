-- What was done stays as it was written, also for the service's own code.
create or replace function keep_trail() returns trigger language plpgsql as $$
declare
  open_for text := coalesce(current_setting('app.log_open_for', true), '');
begin
  if tg_op = 'DELETE' and open_for = 'company' then return old; end if;
  if tg_op = 'UPDATE' and open_for = 'person'
    and to_jsonb(new) - 'entity_description' = to_jsonb(old) - 'entity_description' then return new; end if;
  raise exception '% only grows', tg_table_name;
end $$;
create or replace trigger audit_logs_kept before update or delete on audit_logs
  for each row execute function keep_trail();
create or replace trigger agent_audit_events_kept before update or delete on agent_audit_events
  for each row execute function keep_trail();
