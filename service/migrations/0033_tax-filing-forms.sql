CREATE TABLE "tax_filing_forms" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"form_type" text NOT NULL,
	"fiscal_year" integer NOT NULL,
	"period_type" text NOT NULL,
	"period_number" integer NOT NULL,
	"status" text DEFAULT 'draft' NOT NULL,
	"figures" jsonb NOT NULL,
	"changes" jsonb DEFAULT '{}'::jsonb NOT NULL,
	"rates" jsonb DEFAULT '{}'::jsonb NOT NULL,
	"rule_version_id" uuid,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	"confirmed_by" uuid,
	"confirmed_at" timestamp with time zone,
	CONSTRAINT "tax_filing_forms_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "tax_filing_forms" ADD CONSTRAINT "tax_filing_forms_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_filing_forms" ADD CONSTRAINT "tax_filing_forms_rule_version_id_tax_rule_versions_id_fk" FOREIGN KEY ("rule_version_id") REFERENCES "public"."tax_rule_versions"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_filing_forms" ADD CONSTRAINT "tax_filing_forms_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_filing_forms" ADD CONSTRAINT "tax_filing_forms_confirmed_by_users_id_fk" FOREIGN KEY ("confirmed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "tax_filing_forms_draft" ON "tax_filing_forms" USING btree ("workspace_id","form_type","fiscal_year","period_number") WHERE status = 'draft';--> statement-breakpoint
CREATE INDEX "tax_filing_forms_year" ON "tax_filing_forms" USING btree ("workspace_id","fiscal_year","created_at");