-- account_day_sums stays in step with the lines of posted vouchers, whoever writes: once per statement, and in one
-- order of rows, so that people who post at the same time can't lock each other out.
create or replace function sum_posted_entries() returns trigger language plpgsql as $$
begin
  insert into account_day_sums as kept (workspace_id, day, account_id, kind, debit, credit, lines)
  select change.workspace_id, change.entry_date, line.account_id, change.kind,
    sum(change.sign * line.debit), sum(change.sign * line.credit), sum(change.sign)
  from (
    select workspace_id, id, entry_date, case voucher_type when 'closing' then 'closing' else 'normal' end as kind,
      sum(sign) as sign
    from (
      select workspace_id, id, entry_date, voucher_type, 1 as sign from written
      where status = 'posted' and voucher_type <> 'opening'
      union all
      select workspace_id, id, entry_date, voucher_type, -1 from erased
      where status = 'posted' and voucher_type <> 'opening'
    ) both_states
    group by 1, 2, 3, 4 having sum(sign) <> 0
  ) change
  join journal_entry_lines line on line.workspace_id = change.workspace_id and line.entry_id = change.id
  group by 1, 2, 3, 4 order by 1, 2, 3, 4
  on conflict (workspace_id, day, account_id, kind)
  do update set debit = kept.debit + excluded.debit, credit = kept.credit + excluded.credit,
    lines = kept.lines + excluded.lines;
  return null;
end $$;
create or replace trigger journal_entries_posted after update on journal_entries
  referencing new table as written old table as erased for each statement execute function sum_posted_entries();

-- Vouchers that come posted from elsewhere get their lines afterwards.
create or replace function sum_lines_of_posted_entries() returns trigger language plpgsql as $$
begin
  insert into account_day_sums as kept (workspace_id, day, account_id, kind, debit, credit, lines)
  select line.workspace_id, entry.entry_date, line.account_id,
    case entry.voucher_type when 'closing' then 'closing' else 'normal' end,
    sum(line.debit), sum(line.credit), count(*)
  from written line
  join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
  where entry.status = 'posted' and entry.voucher_type <> 'opening'
  group by 1, 2, 3, 4 order by 1, 2, 3, 4
  on conflict (workspace_id, day, account_id, kind)
  do update set debit = kept.debit + excluded.debit, credit = kept.credit + excluded.credit,
    lines = kept.lines + excluded.lines;
  return null;
end $$;
create or replace trigger journal_entry_lines_inserted after insert on journal_entry_lines
  referencing new table as written for each statement execute function sum_lines_of_posted_entries();

create or replace function keep_posted_lines() returns trigger language plpgsql as $$
begin
  if exists (
    select from erased line
    join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
    where entry.status = 'posted' and entry.voucher_type <> 'opening'
  ) then
    raise exception 'the lines of a posted voucher never change';
  end if;
  return null;
end $$;
create or replace trigger journal_entry_lines_updated after update on journal_entry_lines
  referencing old table as erased for each statement execute function keep_posted_lines();
create or replace trigger journal_entry_lines_deleted after delete on journal_entry_lines
  referencing old table as erased for each statement execute function keep_posted_lines();

-- Everything that the ledgers are made of. The opening balances count as rows of their own, so the voucher that
-- mirrors them doesn't.
drop view if exists ledger_lines;
create view ledger_lines with (security_invoker = true) as
select entry.workspace_id, case entry.voucher_type when 'closing' then 'closing' else 'normal' end as kind,
  entry.entry_date as day, line.account_id, entry.id as entry_id, entry.entry_number, line.line_order,
  line.debit, line.credit, coalesce(line.description, entry.description) as description,
  line.transaction_currency, line.transaction_debit, line.transaction_credit,
  line.department_id, line.project_id, line.partner_id
from journal_entry_lines line
join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
where entry.status = 'posted' and entry.voucher_type <> 'opening'
union all
select opening.workspace_id, 'opening', books.opening_date, opening.account_id, null, null, 0,
  opening.debit, opening.credit, '期初余额', null, null, null, null, null, null
from opening_balances opening
join books on books.workspace_id = opening.workspace_id;
