-- Files that were sent with a question belong to its messages, of which a branch of the conversation has copies. However
-- the last one goes, with its conversation or with its person, the files are let go.
create or replace function let_question_files_go() returns trigger language plpgsql as $$
begin
  delete from file_links link using (select distinct workspace_id, run_id from erased) gone
  where link.workspace_id = gone.workspace_id and link.kind = 'agent_question' and link.record_id = gone.run_id::text
    and not exists (
      select from agent_messages message
      where message.workspace_id = gone.workspace_id and message.run_id = gone.run_id
    );
  return null;
end $$;
create or replace trigger agent_messages_deleted after delete on agent_messages
  referencing old table as erased for each statement execute function let_question_files_go();
