CREATE TABLE "tax_workpaper_evidence" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"workpaper_id" uuid NOT NULL,
	"role" text NOT NULL,
	"source_type" text NOT NULL,
	"source_reference" text NOT NULL,
	"content_sha256" text NOT NULL,
	"retention_until" date NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_workpaper_evidence_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "tax_workpaper_evidence_once" UNIQUE("workspace_id","workpaper_id","role","content_sha256")
);
--> statement-breakpoint
CREATE TABLE "tax_workpapers" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"kind" text NOT NULL,
	"year" text NOT NULL,
	"accounts_period_end" date NOT NULL,
	"figures" jsonb NOT NULL,
	"rule_version" text NOT NULL,
	"status" text DEFAULT 'draft' NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_workpapers_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "tax_workpaper_evidence" ADD CONSTRAINT "tax_workpaper_evidence_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_workpaper_evidence" ADD CONSTRAINT "tax_workpaper_evidence_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_workpaper_evidence" ADD CONSTRAINT "tax_workpaper_evidence_workpaper" FOREIGN KEY ("workspace_id","workpaper_id") REFERENCES "public"."tax_workpapers"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_workpapers" ADD CONSTRAINT "tax_workpapers_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_workpapers" ADD CONSTRAINT "tax_workpapers_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "tax_workpapers_newest" ON "tax_workpapers" USING btree ("workspace_id","accounts_period_end","id");