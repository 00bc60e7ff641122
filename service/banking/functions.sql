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
  entry.entry_date as day, flow.transaction_type, sum(original.sign * flow.amount)::bigint as amount
from bank_accounts bank
join workspaces company on company.id = bank.workspace_id
join journal_entry_lines line on line.workspace_id = bank.workspace_id
  and line.account_id = any(bank.ledger_account_id || bank.earlier_ledger_account_ids)
join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
  and entry.status = 'posted' and entry.voucher_type <> 'opening'
cross join lateral original_voucher(entry.id, entry.reverses_entry_id) original
cross join lateral (
  select case when bank.currency = company.jurisdiction_profile ->> 'functional_currency' then line.debit
      when bank.currency = line.transaction_currency then line.transaction_debit end as received,
    case when bank.currency = company.jurisdiction_profile ->> 'functional_currency' then line.credit
      when bank.currency = line.transaction_currency then line.transaction_credit end as paid
) moved
cross join lateral (values
  (case original.sign when 1 then 'credit' else 'debit' end, moved.received),
  (case original.sign when 1 then 'debit' else 'credit' end, moved.paid)
) flow(transaction_type, amount)
where flow.amount > 0
group by 1, 2, 3, 4, 5, 6;
