CREATE TABLE "tax_calculations" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"tax_type" text NOT NULL,
	"taxpayer_type" text,
	"status" text DEFAULT 'calculated' NOT NULL,
	"tax_year" integer NOT NULL,
	"tax_month" integer,
	"tax_quarter" integer,
	"inputs" jsonb NOT NULL,
	"result" jsonb NOT NULL,
	"rule_version_id" uuid NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_calculations_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "tax_calculations" ADD CONSTRAINT "tax_calculations_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_calculations" ADD CONSTRAINT "tax_calculations_rule_version_id_tax_rule_versions_id_fk" FOREIGN KEY ("rule_version_id") REFERENCES "public"."tax_rule_versions"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_calculations" ADD CONSTRAINT "tax_calculations_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "tax_calculations_newest" ON "tax_calculations" USING btree ("workspace_id","created_at","id");