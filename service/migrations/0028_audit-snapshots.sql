CREATE TABLE "audit_snapshot_files" (
	"workspace_id" uuid NOT NULL,
	"snapshot_id" uuid NOT NULL,
	"place" integer NOT NULL,
	"name" text NOT NULL,
	"type" text NOT NULL,
	"row_count" integer,
	"size" bigint NOT NULL,
	"sha256" text NOT NULL,
	CONSTRAINT "audit_snapshot_files_workspace_id_snapshot_id_place_pk" PRIMARY KEY("workspace_id","snapshot_id","place")
);
--> statement-breakpoint
CREATE TABLE "audit_snapshots" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"status" text DEFAULT 'processing' NOT NULL,
	"scope" text NOT NULL,
	"input" jsonb NOT NULL,
	"period_id" uuid,
	"manifest_hash" text DEFAULT '' NOT NULL,
	"created_by" uuid NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"sealed_at" timestamp with time zone,
	CONSTRAINT "audit_snapshots_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "audit_snapshot_files" ADD CONSTRAINT "audit_snapshot_files_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "audit_snapshot_files" ADD CONSTRAINT "audit_snapshot_files_snapshot" FOREIGN KEY ("workspace_id","snapshot_id") REFERENCES "public"."audit_snapshots"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "audit_snapshots" ADD CONSTRAINT "audit_snapshots_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "audit_snapshots" ADD CONSTRAINT "audit_snapshots_period" FOREIGN KEY ("workspace_id","period_id") REFERENCES "public"."accounting_periods"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "audit_snapshots_newest" ON "audit_snapshots" USING btree ("workspace_id","created_at","id");