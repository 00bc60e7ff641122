CREATE TABLE "voucher_pairs" (
	"workspace_id" uuid NOT NULL,
	"pair" text NOT NULL,
	"day" date NOT NULL,
	CONSTRAINT "voucher_pairs_workspace_id_pair_day_pk" PRIMARY KEY("workspace_id","pair","day")
);
--> statement-breakpoint
ALTER TABLE "voucher_pairs" ADD CONSTRAINT "voucher_pairs_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
-- Of the summaries that are there; from now on a trigger does it.
DO $$
DECLARE
  secured boolean := (SELECT relforcerowsecurity FROM pg_class WHERE oid = 'journal_entries'::regclass);
BEGIN
  IF secured THEN ALTER TABLE journal_entries NO FORCE ROW LEVEL SECURITY; END IF;
  INSERT INTO voucher_pairs (workspace_id, pair, day)
  SELECT DISTINCT workspace_id, substr(lower(description) || ' ', place, 2), entry_date
  FROM journal_entries, generate_series(1, char_length(description)) place;
  IF secured THEN ALTER TABLE journal_entries FORCE ROW LEVEL SECURITY; END IF;
END $$;
