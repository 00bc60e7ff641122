-- A company that switches learning off takes its vectors back, whichever way the switch is turned.
create or replace function drop_embeddings() returns trigger language plpgsql as $$
begin
  update learning_cases set embedding = null, embedding_model = null
  where workspace_id = new.id and embedding_model is not null;
  return null;
end $$;
create or replace trigger workspaces_stop_learning after update of embedding_enabled on workspaces
  for each row when (old.embedding_enabled and not new.embedding_enabled) execute function drop_embeddings();
