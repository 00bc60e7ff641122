-- The voucher at the beginning of a row of reversals, and whether this one says the opposite of it.
create or replace function original_voucher(entry uuid, reverses uuid, out id uuid, out sign int)
language plpgsql stable as $$
begin
  id := entry;
  sign := 1;
  while reverses is not null loop
    id := reverses;
    sign := -sign;
    select reverses_entry_id into reverses from journal_entries where journal_entries.id = original_voucher.reverses;
  end loop;
end $$;

-- A voucher with what reverses it, and what reverses that.
create or replace function voucher_family(entry uuid) returns uuid[] language plpgsql stable as $$
declare
  family uuid[] := array[entry];
begin
  loop
    select id into entry from journal_entries where reverses_entry_id = entry;
    exit when entry is null;
    family := family || entry;
  end loop;
  return family;
end $$;

-- Whether a posted reversal takes the voucher back, and none takes back that one.
create or replace function is_taken_back(entry uuid) returns boolean language sql stable as $$
  select count(*) % 2 = 1 from journal_entries where id = any(voucher_family(entry)) and id <> entry and status = 'posted'
$$;

-- What posted vouchers moved on each bank account, in its own currency and by the direction that the bank sees. What a
-- reversal moves counts below zero for the voucher that it takes back, from its own day on.
create or replace view bank_movements with (security_invoker = true) as
select bank.workspace_id, bank.id as bank_account_id, entry.id as moved_by, original.id as entry_id,
  entry.entry_date as day, case when moved.is_received = (original.sign = 1) then 'credit' else 'debit' end
    as transaction_type, sum(original.sign * moved.amount)::bigint as amount
from bank_accounts bank
join workspaces company on company.id = bank.workspace_id
join journal_entry_lines line on line.workspace_id = bank.workspace_id
  and line.account_id = any(bank.ledger_account_id || bank.earlier_ledger_account_ids)
join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
  and entry.status = 'posted' and entry.voucher_type <> 'opening'
cross join lateral (
  select entry.id, 1 as sign where entry.reverses_entry_id is null
  union all
  select * from original_voucher(entry.id, entry.reverses_entry_id) where entry.reverses_entry_id is not null
) original
cross join lateral (
  select line.debit > 0 as is_received,
    case when bank.currency = company.jurisdiction_profile ->> 'functional_currency' then line.debit + line.credit
      when bank.currency = line.transaction_currency then line.transaction_debit + line.transaction_credit end as amount
) moved
where moved.amount > 0
group by 1, 2, 3, 4, 5, 6;

-- What of that no line of a statement has taken yet.
create or replace view open_bank_movements with (security_invoker = true) as
select workspace_id, bank_account_id, entry_id, transaction_type, sum(amount)::bigint as amount
from (
  select workspace_id, bank_account_id, entry_id, transaction_type, amount from bank_movements
  union all
  select workspace_id, bank_account_id, matched_journal_entry_id, transaction_type, -amount from bank_transactions
  where matched_journal_entry_id is not null
) movement
group by 1, 2, 3, 4 having sum(amount) > 0;

-- Lines and vouchers of one amount, so many days apart at most, that have no other choice than each other. Left alone
-- are vouchers that are or will be taken back, and lines for which somebody is writing a voucher. After an import the
-- database still takes an account for nearly empty, and would compare each line with each voucher.
create or replace function sole_bank_matches(account uuid, days int) returns table (line_id uuid, entry_id uuid)
language sql stable set enable_nestloop = off as $$
  select line_id, entry_id from (
    select line.id as line_id, entry.id as entry_id, count(*) over (partition by line.id) as vouchers,
      count(*) over (partition by entry.id, line.transaction_type) as lines
    from open_bank_movements movement
    join journal_entries entry on entry.id = movement.entry_id
    join bank_transactions line on line.transaction_type = movement.transaction_type and line.amount = movement.amount
    where movement.bank_account_id = account and line.bank_account_id = account and line.status = 'unmatched'
      and abs(line.transaction_date - entry.entry_date) <= days
      and not exists (select from journal_entries reversal where reversal.reverses_entry_id = entry.id)
      and not exists (select from journal_entries draft where draft.bank_transaction_id = line.id)
  ) pair
  where vouchers = 1 and lines = 1
$$;

-- What each bank account holds, and how many of its lines wait for a voucher. Whatever told its balance last counts, the
-- bank or a person, with the lines that have come since. A line that is ignored tells nothing.
create or replace view bank_balances with (security_invoker = true) as
select account.workspace_id, account.id as bank_account_id,
  count(*) filter (where line.status = 'unmatched')::int as unmatched,
  (coalesce(told.balance, account.current_balance) + coalesce(sum(
    case line.transaction_type when 'credit' then line.amount else -line.amount end) filter (
    where line.status <> 'ignored' and case when told.id is null
      then line.transaction_date > coalesce(account.balance_day, '-infinity')
      else (line.transaction_date, line.id) > (told.transaction_date, told.id) end
  ), 0))::bigint as balance
from bank_accounts account
left join lateral (
  select id, transaction_date, balance from bank_transactions last
  where last.workspace_id = account.workspace_id and last.bank_account_id = account.id and last.balance is not null
    and last.status <> 'ignored' and last.transaction_date > coalesce(account.balance_day, '-infinity')
  order by transaction_date desc, id desc limit 1
) told on true
left join bank_transactions line on line.workspace_id = account.workspace_id and line.bank_account_id = account.id
group by account.workspace_id, account.id, told.id, told.transaction_date, told.balance;
