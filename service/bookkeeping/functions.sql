-- Keeps journal_entry_counts in step with journal_entries, once per statement, whoever writes.
-- The rows are taken in one order, so that people who work at the same time can't lock each other out.
create or replace function count_journal_entries() returns trigger language plpgsql as $$
begin
  if tg_op = 'INSERT' then
    insert into journal_entry_counts as kept (workspace_id, entry_date, status, count, total)
    select workspace_id, entry_date, status, count(*), sum(total_debit) from written group by 1, 2, 3 order by 1, 2, 3
    on conflict (workspace_id, entry_date, status)
    do update set count = kept.count + excluded.count, total = kept.total + excluded.total;
  elsif tg_op = 'DELETE' then
    update journal_entry_counts kept set count = kept.count - gone.count, total = kept.total - gone.total
    from (
      select workspace_id, entry_date, status, count(*) as count, sum(total_debit) as total from erased group by 1, 2, 3
    ) gone
    where (kept.workspace_id, kept.entry_date, kept.status) = (gone.workspace_id, gone.entry_date, gone.status);
  else
    insert into journal_entry_counts as kept (workspace_id, entry_date, status, count, total)
    select workspace_id, entry_date, status, sum(change), sum(amount) from (
      select workspace_id, entry_date, status, 1 as change, total_debit as amount from written
      union all
      select workspace_id, entry_date, status, -1, -total_debit from erased
    ) changes
    group by 1, 2, 3 having sum(change) <> 0 or sum(amount) <> 0 order by 1, 2, 3
    on conflict (workspace_id, entry_date, status)
    do update set count = kept.count + excluded.count, total = kept.total + excluded.total;
  end if;
  return null;
end $$;
create or replace trigger journal_entries_inserted after insert on journal_entries
  referencing new table as written for each statement execute function count_journal_entries();
create or replace trigger journal_entries_updated after update on journal_entries
  referencing new table as written old table as erased for each statement execute function count_journal_entries();
create or replace trigger journal_entries_deleted after delete on journal_entries
  referencing old table as erased for each statement execute function count_journal_entries();

-- Every two neighbouring letters of a text, in their order; the last stands before a blank. Searches ask for them too:
-- which capital letters have small ones depends on the database.
create or replace function pairs_of(words text) returns setof text language sql immutable as $$
  select substr(lower(words) || ' ', place, 2) from generate_series(1, char_length(words)) place
$$;

-- Keeps voucher_pairs in step with the summaries. In one order, too.
create or replace function pair_journal_entries() returns trigger language plpgsql as $$
begin
  insert into voucher_pairs (workspace_id, pair, day)
  select distinct workspace_id, pair, entry_date from written, pairs_of(description) pair order by 1, 2, 3
  on conflict do nothing;
  return null;
end $$;
create or replace trigger journal_entries_paired after insert on journal_entries
  referencing new table as written for each statement execute function pair_journal_entries();

create or replace function pair_changed_entries() returns trigger language plpgsql as $$
begin
  insert into voucher_pairs (workspace_id, pair, day)
  select distinct written.workspace_id, pair, written.entry_date
  from written join erased using (workspace_id, id), pairs_of(written.description) pair
  where (written.description, written.entry_date) is distinct from (erased.description, erased.entry_date)
  order by 1, 2, 3
  on conflict do nothing;
  return null;
end $$;
create or replace trigger journal_entries_paired_anew after update on journal_entries
  referencing new table as written old table as erased for each statement execute function pair_changed_entries();
