ALTER TABLE "voucher_numbers" ADD COLUMN "taken" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "voucher_numbers" ADD COLUMN "freed" integer[] DEFAULT '{}' NOT NULL;--> statement-breakpoint
-- From the vouchers that are there: the highest number of each month, and those that were left free below it.
DO $$
DECLARE
  name text;
  secured text[] := ARRAY(
    SELECT relname FROM pg_class WHERE relforcerowsecurity AND relnamespace = 'public'::regnamespace
      AND relname IN ('journal_entries', 'voucher_numbers')
  );
BEGIN
  FOREACH name IN ARRAY secured LOOP EXECUTE format('ALTER TABLE %I NO FORCE ROW LEVEL SECURITY', name); END LOOP;
  UPDATE voucher_numbers kept SET last = found.highest, freed = ARRAY(
    SELECT serial FROM generate_series(1, found.highest) serial EXCEPT SELECT unnest(found.serials) ORDER BY 1
  ) FROM (
    SELECT workspace_id, split_part(entry_number, '-', 1) AS word, split_part(entry_number, '-', 2) AS month,
      max(split_part(entry_number, '-', 3)::integer) AS highest,
      array_agg(split_part(entry_number, '-', 3)::integer) AS serials
    FROM journal_entries GROUP BY 1, 2, 3
  ) found
  WHERE (kept.workspace_id, kept.word, replace(kept.month, '-', '')) = (found.workspace_id, found.word, found.month);
  FOREACH name IN ARRAY secured LOOP EXECUTE format('ALTER TABLE %I FORCE ROW LEVEL SECURITY', name); END LOOP;
END $$;
