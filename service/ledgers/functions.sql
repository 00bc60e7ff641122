-- Whether a voucher takes another one back. One that takes back such a voucher brings the first one's content again.
create or replace function takes_back(company uuid, entry uuid) returns boolean language sql stable as $$
  with recursive chain as (
    select reverses_entry_id as before, false as answer from journal_entries where workspace_id = company and id = entry
    union all
    select earlier.reverses_entry_id, not answer
    from chain join journal_entries earlier on earlier.workspace_id = company and earlier.id = chain.before
  )
  select answer from chain where before is null
$$;

-- What each voucher received and paid in cash, by the account that says what for. What came in is the smaller of cash
-- debits and other credits, spread over those credits; what went out likewise. So the sum is always the change of cash,
-- and what moves between cash accounts vanishes. Tax goes with the largest line beside it, unless it is larger. What a
-- voucher first comes to owe and then pays, such as wages, takes all of the cash if it can.
create or replace function cash_flows(lines journal_entry_lines[])
returns table (workspace_id uuid, entry_id uuid, account_id uuid, received numeric, paid numeric)
language sql stable as $$
  with line as (
    select given.workspace_id, given.entry_id, given.line_order, given.account_id, entry.sign,
      account.code ~ '^(1001|1002|1012)' as is_cash, account.code like '2221%' as is_tax,
      case entry.sign when 1 then given.debit else given.credit end as debit,
      case entry.sign when 1 then given.credit else given.debit end as credit
    from unnest(lines) given
    join accounts account on account.workspace_id = given.workspace_id and account.id = given.account_id
    join lateral (
      select case when reverses_entry_id is not null and takes_back(workspace_id, id) then -1 else 1 end as sign
      from journal_entries where workspace_id = given.workspace_id and id = given.entry_id
    ) entry on true
  ), weighed as (
    select *, credit > 0 as is_received, debit + credit as amount,
      coalesce(sum(debit) filter (where is_cash) over voucher, 0) as came,
      coalesce(sum(credit) filter (where is_cash) over voucher, 0) as went,
      least(sum(debit) over own, sum(credit) over own) > 0 as is_settled
    from line
    window voucher as (partition by workspace_id, entry_id), own as (partition by workspace_id, entry_id, account_id)
  ), side as (
    select *, coalesce(sum(amount) filter (where is_settled) over side, 0) as settled
    from weighed where not is_cash and amount > 0 and came + went > 0
    window side as (partition by workspace_id, entry_id, is_received)
  ), other as (
    select workspace_id, entry_id, account_id, sign, is_tax, is_received, amount,
      sum(amount) over side as whole,
      least(case when is_received then came else went end, sum(amount) over side) as moved,
      sum(amount) over (side order by line_order) as reached,
      first_value(account_id) over largest as main_account,
      first_value(case when is_tax then 0 else amount end) over largest as main_amount
    from side where is_settled or settled < case when is_received then came else went end
    window side as (partition by workspace_id, entry_id, is_received),
      largest as (partition by workspace_id, entry_id, is_received order by is_tax, amount desc, line_order)
  ), share as (
    select workspace_id, entry_id, is_received,
      case when is_tax and amount <= main_amount then main_account else account_id end as account_id,
      sign * (round(reached * moved / whole) - round((reached - amount) * moved / whole)) as amount
    from other where moved > 0
  )
  select workspace_id, entry_id, account_id,
    coalesce(sum(amount) filter (where is_received), 0), coalesce(sum(amount) filter (where not is_received), 0)
  from share group by 1, 2, 3
$$;

-- account_day_sums and cash_day_sums stay in step with the lines of posted vouchers, whoever writes: once per statement,
-- and in one order of rows, so that people who post at the same time can't lock each other out.
create or replace function sum_entries(companies uuid[], entries uuid[], days date[], kinds text[], signs integer[])
returns void language plpgsql as $$
begin
  insert into account_day_sums as kept (workspace_id, day, account_id, kind, debit, credit, lines)
  select line.workspace_id, change.day, line.account_id, change.kind,
    sum(change.sign * line.debit), sum(change.sign * line.credit), sum(change.sign)
  from unnest(companies, entries, days, kinds, signs) change (workspace_id, id, day, kind, sign)
  join journal_entry_lines line on line.workspace_id = change.workspace_id and line.entry_id = change.id
  group by 1, 2, 3, 4 order by 1, 2, 3, 4
  on conflict (workspace_id, day, account_id, kind)
  do update set debit = kept.debit + excluded.debit, credit = kept.credit + excluded.credit,
    lines = kept.lines + excluded.lines;

  insert into cash_day_sums as kept (workspace_id, day, account_id, received, paid)
  select change.workspace_id, change.day, flow.account_id, sum(change.sign * flow.received), sum(change.sign * flow.paid)
  from cash_flows(array(
    select line from unnest(companies, entries) change (workspace_id, id)
    join journal_entry_lines line on line.workspace_id = change.workspace_id and line.entry_id = change.id
  )) flow
  join unnest(companies, entries, days, signs) change (workspace_id, id, day, sign)
    on change.workspace_id = flow.workspace_id and change.id = flow.entry_id
  group by 1, 2, 3 order by 1, 2, 3
  on conflict (workspace_id, day, account_id)
  do update set received = kept.received + excluded.received, paid = kept.paid + excluded.paid;
end $$;

create or replace function sum_posted_entries() returns trigger language plpgsql as $$
begin
  perform sum_entries(array_agg(workspace_id), array_agg(id), array_agg(entry_date), array_agg(kind), array_agg(sign))
  from (
    select workspace_id, id, entry_date, case voucher_type when 'closing' then 'closing' else 'normal' end as kind,
      sum(sign)::integer as sign
    from (
      select workspace_id, id, entry_date, voucher_type, 1 as sign from written
      where status = 'posted' and voucher_type <> 'opening'
      union all
      select workspace_id, id, entry_date, voucher_type, -1 from erased
      where status = 'posted' and voucher_type <> 'opening'
    ) both_states
    group by 1, 2, 3, 4 having sum(sign) <> 0
  ) change
  having count(*) > 0;
  return null;
end $$;
create or replace trigger journal_entries_posted after update on journal_entries
  referencing new table as written old table as erased for each statement execute function sum_posted_entries();

-- Vouchers that come posted from elsewhere get their lines afterwards, maybe not all at once: only whole vouchers tell
-- what cash was for, so what the earlier lines had told is taken back.
create or replace function sum_lines_of_posted_entries() returns trigger language plpgsql as $$
declare
  present journal_entry_lines[];
  earlier journal_entry_lines[];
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
  if not found then return null; end if;

  select array_agg(line), array_agg(line) filter (where (line.workspace_id, line.entry_id, line.line_order)
    not in (select workspace_id, entry_id, line_order from written))
  into present, earlier
  from (select distinct workspace_id, entry_id from written) voucher
  join journal_entries entry on entry.workspace_id = voucher.workspace_id and entry.id = voucher.entry_id
  join journal_entry_lines line on line.workspace_id = voucher.workspace_id and line.entry_id = voucher.entry_id
  where entry.status = 'posted' and entry.voucher_type <> 'opening';

  insert into cash_day_sums as kept (workspace_id, day, account_id, received, paid)
  select flow.workspace_id, entry.entry_date, flow.account_id, sum(sign * received), sum(sign * paid)
  from (
    select 1 as sign, * from cash_flows(present)
    union all
    select -1, * from cash_flows(earlier)
  ) flow
  join journal_entries entry on entry.workspace_id = flow.workspace_id and entry.id = flow.entry_id
  group by 1, 2, 3 order by 1, 2, 3
  on conflict (workspace_id, day, account_id)
  do update set received = kept.received + excluded.received, paid = kept.paid + excluded.paid;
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

-- Whom a line is about may be learned later, from what the voucher is paired with, and forgotten with that.
create or replace function keep_posted_lines_but_partners() returns trigger language plpgsql as $$
declare
  partner text[] := array['partner_id', 'partner_from_pair'];
begin
  if exists (
    select from erased line
    join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
    where entry.status = 'posted' and entry.voucher_type <> 'opening' and not exists (
      select from written
      where written.workspace_id = line.workspace_id and written.entry_id = line.entry_id
        and written.line_order = line.line_order and to_jsonb(written) - partner = to_jsonb(line) - partner
        and (line.partner_id is null or line.partner_from_pair)
    )
  ) then
    raise exception 'the lines of a posted voucher never change';
  end if;
  return null;
end $$;
create or replace trigger journal_entry_lines_updated after update on journal_entry_lines
  referencing old table as erased new table as written
  for each statement execute function keep_posted_lines_but_partners();
create or replace trigger journal_entry_lines_deleted after delete on journal_entry_lines
  referencing old table as erased for each statement execute function keep_posted_lines();

drop view if exists ledger_lines;
drop view if exists posted_lines;

-- What vouchers moved. The opening balances count as rows of their own, so the voucher that mirrors them doesn't.
create view posted_lines with (security_invoker = true) as
select entry.workspace_id, case entry.voucher_type when 'closing' then 'closing' else 'normal' end as kind,
  entry.entry_date as day, line.account_id, entry.id as entry_id, entry.entry_number, line.line_order,
  line.debit, line.credit, coalesce(line.description, entry.description) as description,
  line.transaction_currency, line.transaction_debit, line.transaction_credit,
  line.department_id, line.project_id, line.partner_id
from journal_entry_lines line
join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
where entry.status = 'posted' and entry.voucher_type <> 'opening';

-- Everything that the ledgers are made of.
create view ledger_lines with (security_invoker = true) as
select * from posted_lines
union all
select opening.workspace_id, 'opening', books.opening_date, opening.account_id, null, null, 0,
  opening.debit, opening.credit, '期初余额', null, null, null, null, null, null
from opening_balances opening
join books on books.workspace_id = opening.workspace_id;

-- Cash of vouchers that were posted before there were sums of it. The owner sees all companies for as long as it takes,
-- and nobody posts meanwhile.
do $$
declare
  name text;
  names text[] := array['accounts', 'journal_entries', 'journal_entry_lines', 'cash_day_sums'];
  company uuid;
begin
  foreach name in array names loop execute format('alter table %I no force row level security', name); end loop;
  if not exists (select from cash_day_sums) then
    for company in select distinct workspace_id from accounts loop
      insert into cash_day_sums (workspace_id, day, account_id, received, paid)
      select company, entry.entry_date, flow.account_id, sum(received), sum(paid)
      from cash_flows(array(
        select line from journal_entries entry
        join journal_entry_lines line on line.workspace_id = company and line.entry_id = entry.id
        where entry.workspace_id = company and entry.status = 'posted' and entry.voucher_type <> 'opening'
      )) flow
      join journal_entries entry on entry.workspace_id = company and entry.id = flow.entry_id
      group by 2, 3;
    end loop;
  end if;
  foreach name in array names loop execute format('alter table %I force row level security', name); end loop;
end $$;
