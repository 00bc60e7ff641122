ALTER TABLE "account_day_sums" ADD COLUMN "lines" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
DO $$
DECLARE
  name text;
  -- Of these, the ones that have their policy by now; a table that is new gets it after the migrations.
  secured text[] := ARRAY(
    SELECT relname FROM pg_class WHERE relforcerowsecurity AND relnamespace = 'public'::regnamespace
      AND relname IN ('journal_entries', 'journal_entry_lines', 'account_day_sums')
  );
BEGIN
  FOREACH name IN ARRAY secured LOOP EXECUTE format('ALTER TABLE %I NO FORCE ROW LEVEL SECURITY', name); END LOOP;
  UPDATE account_day_sums kept SET lines = found.lines FROM (
    SELECT line.workspace_id, entry.entry_date, line.account_id,
      CASE entry.voucher_type WHEN 'closing' THEN 'closing' ELSE 'normal' END AS kind, count(*) AS lines
    FROM journal_entry_lines line
    JOIN journal_entries entry ON entry.workspace_id = line.workspace_id AND entry.id = line.entry_id
    WHERE entry.status = 'posted' AND entry.voucher_type <> 'opening' GROUP BY 1, 2, 3, 4
  ) found
  WHERE (kept.workspace_id, kept.day, kept.account_id, kept.kind)
    = (found.workspace_id, found.entry_date, found.account_id, found.kind);
  FOREACH name IN ARRAY secured LOOP EXECUTE format('ALTER TABLE %I FORCE ROW LEVEL SECURITY', name); END LOOP;
END $$;
