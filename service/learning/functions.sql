-- A company that switches learning off takes its vectors back, whichever way the switch is turned.
create or replace function drop_embeddings() returns trigger language plpgsql as $$
begin
  update learning_cases set embedding = null, embedding_model = null
  where workspace_id = new.id and embedding_model is not null;
  return null;
end $$;
create or replace trigger workspaces_stop_learning after update of embedding_enabled on workspaces
  for each row when (old.embedding_enabled and not new.embedding_enabled) execute function drop_embeddings();

-- A case goes with the record that it was learnt from.
create or replace function drop_learning_case() returns trigger language plpgsql as $$
begin
  delete from learning_cases where workspace_id = old.workspace_id and entry_id = old.id;
  return null;
end $$;
create or replace trigger journal_entries_forget after delete on journal_entries
  for each row execute function drop_learning_case();
create or replace trigger expense_claims_forget after delete on expense_claims
  for each row execute function drop_learning_case();
create or replace trigger contract_reviews_forget after delete on contract_reviews
  for each row execute function drop_learning_case();
