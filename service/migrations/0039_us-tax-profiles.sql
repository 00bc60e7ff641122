CREATE TABLE "us_tax_profiles" (
	"workspace_id" uuid NOT NULL,
	"tax_year" integer NOT NULL,
	"legal_name" text NOT NULL,
	"owner_country" text NOT NULL,
	"entity_type" text NOT NULL,
	"state" text NOT NULL,
	"federal_tax_classification" text NOT NULL,
	"formation_date" date,
	"ein_status" text NOT NULL,
	"has_us_source_income" boolean NOT NULL,
	"has_related_party_transactions" boolean NOT NULL,
	"related_party_transactions" jsonb NOT NULL,
	"updated_by" uuid,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "us_tax_profiles_workspace_id_tax_year_pk" PRIMARY KEY("workspace_id","tax_year")
);
--> statement-breakpoint
ALTER TABLE "us_tax_profiles" ADD CONSTRAINT "us_tax_profiles_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "us_tax_profiles" ADD CONSTRAINT "us_tax_profiles_updated_by_users_id_fk" FOREIGN KEY ("updated_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;