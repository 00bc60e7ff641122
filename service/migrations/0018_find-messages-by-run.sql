DROP INDEX "agent_messages_once";--> statement-breakpoint
CREATE UNIQUE INDEX "agent_messages_once" ON "agent_messages" USING btree ("workspace_id","run_id","chat_id","role");--> statement-breakpoint
-- Files of vouchers that were deleted before; from now on they are let go at once.
DO $$
DECLARE
  secured boolean := (SELECT relforcerowsecurity FROM pg_class WHERE oid = 'file_links'::regclass);
BEGIN
  IF secured THEN
    ALTER TABLE file_links NO FORCE ROW LEVEL SECURITY;
    ALTER TABLE journal_entries NO FORCE ROW LEVEL SECURITY;
  END IF;
  DELETE FROM file_links link WHERE kind = 'journal_entry' AND NOT EXISTS (
    SELECT FROM journal_entries entry WHERE entry.workspace_id = link.workspace_id AND entry.id::text = link.record_id);
  IF secured THEN
    ALTER TABLE file_links FORCE ROW LEVEL SECURITY;
    ALTER TABLE journal_entries FORCE ROW LEVEL SECURITY;
  END IF;
END $$;
