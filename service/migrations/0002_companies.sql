CREATE TABLE "ai_model_choices" (
	"workspace_id" uuid NOT NULL,
	"task_type" text NOT NULL,
	"model" text NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "ai_model_choices_workspace_id_task_type_pk" PRIMARY KEY("workspace_id","task_type")
);
--> statement-breakpoint
CREATE TABLE "bank_accounts" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"account_name" text NOT NULL,
	"bank_name" text NOT NULL,
	"account_number" text NOT NULL,
	"account_type" text NOT NULL,
	"currency" text NOT NULL,
	"ledger_account_id" uuid NOT NULL,
	"current_balance" bigint DEFAULT 0 NOT NULL,
	"account_holder" text,
	"opening_date" date,
	"description" text,
	"last_sync_at" timestamp with time zone,
	"is_active" boolean DEFAULT true NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "bank_accounts_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "exchange_rates" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"rate_date" date NOT NULL,
	"base_currency" text NOT NULL,
	"quote_currency" text NOT NULL,
	"rate" numeric(20, 10) NOT NULL,
	"source" text NOT NULL,
	"source_reference" text DEFAULT '' NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "exchange_rates_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "exchange_rates_positive" CHECK ("exchange_rates"."rate" > 0)
);
--> statement-breakpoint
CREATE TABLE "accounting_periods" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"period_type" text NOT NULL,
	"year" integer NOT NULL,
	"month" integer,
	"quarter" integer,
	"start_date" date NOT NULL,
	"end_date" date NOT NULL,
	"status" text NOT NULL,
	"closed_at" timestamp with time zone,
	"closed_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "accounting_periods_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "accounting_periods_once" UNIQUE("workspace_id","period_type","start_date")
);
--> statement-breakpoint
CREATE TABLE "tax_rule_versions" (
	"id" uuid PRIMARY KEY NOT NULL,
	"rule_id" uuid NOT NULL,
	"version_number" integer NOT NULL,
	"status" text NOT NULL,
	"name" text NOT NULL,
	"description" text,
	"conditions" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"calculation" jsonb NOT NULL,
	"effective_from" date NOT NULL,
	"effective_to" date,
	"selection_end_date" date,
	"priority" integer DEFAULT 50 NOT NULL,
	"jurisdiction" text DEFAULT 'CN' NOT NULL,
	"owner_team" text DEFAULT 'compliance' NOT NULL,
	"authority_title" text NOT NULL,
	"authority_reference" text NOT NULL,
	"authority_url" text NOT NULL,
	"fixtures" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"change_reason" text NOT NULL,
	"fixtures_passed_at" timestamp with time zone,
	"published_at" timestamp with time zone,
	"superseded_at" timestamp with time zone,
	"superseded_by_actor" text,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_rule_versions_number" UNIQUE("rule_id","version_number")
);
--> statement-breakpoint
CREATE TABLE "tax_rules" (
	"id" uuid PRIMARY KEY NOT NULL,
	"rule_key" text NOT NULL,
	"rule_type" text NOT NULL,
	"retired_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_rules_key" UNIQUE("rule_key")
);
--> statement-breakpoint
CREATE TABLE "tax_zone_claims" (
	"workspace_id" uuid NOT NULL,
	"zone_code" text NOT NULL,
	"evidence" jsonb NOT NULL,
	"confirmed_by" uuid,
	"confirmed_at" timestamp with time zone NOT NULL,
	CONSTRAINT "tax_zone_claims_workspace_id_zone_code_pk" PRIMARY KEY("workspace_id","zone_code")
);
--> statement-breakpoint
CREATE TABLE "tax_zone_facts" (
	"workspace_id" uuid NOT NULL,
	"zone_code" text NOT NULL,
	"fact_key" text NOT NULL,
	"value" jsonb NOT NULL,
	"evidence" jsonb NOT NULL,
	"confirmed_by" uuid,
	"confirmed_at" timestamp with time zone NOT NULL,
	CONSTRAINT "tax_zone_facts_workspace_id_zone_code_fact_key_pk" PRIMARY KEY("workspace_id","zone_code","fact_key")
);
--> statement-breakpoint
CREATE TABLE "workspace_invitations" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"email" text NOT NULL,
	"role_id" uuid NOT NULL,
	"token_hash" text NOT NULL,
	"invited_by" uuid,
	"expires_at" timestamp with time zone NOT NULL,
	"accepted_by" uuid,
	"accepted_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "workspace_invitations_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "workspace_invitations_token" UNIQUE("token_hash")
);
--> statement-breakpoint
CREATE TABLE "workspace_verifications" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"status" text NOT NULL,
	"requested_by" uuid,
	"license_file_url" text NOT NULL,
	"license_original_file_name" text NOT NULL,
	"license_mime_type" text NOT NULL,
	"license_size_bytes" bigint NOT NULL,
	"license_sha256" text NOT NULL,
	"note" text,
	"decided_at" timestamp with time zone,
	"decided_by" uuid,
	"decision_note" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "workspace_verifications_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "workspaces" ALTER COLUMN "entity_type" DROP NOT NULL;--> statement-breakpoint
ALTER TABLE "audit_logs" ADD COLUMN "affected_rows" integer DEFAULT 1 NOT NULL;--> statement-breakpoint
ALTER TABLE "workspace_roles" ADD COLUMN "description" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "legal_representative" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "registered_address" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "business_scope" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "tax_registration_number" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "established_date" date;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "registration_authority" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "registered_capital" numeric(20, 2);--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "business_status" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "holding_type" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "default_vat_rate" numeric(5, 4);--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "depreciation_method" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "cost_accounting_method" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "low_value_consumables_method" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "accounting_start_date" date;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "accounting_method" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "tax_filing_period" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "tax_authority" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "tax_collection_method" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "enterprise_scale" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "employee_count" integer;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "total_assets" numeric(20, 2);--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "annual_revenue12m" numeric(20, 2);--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "annual_revenue_threshold_status" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "invoice_bank_name" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "invoice_bank_account" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "invoice_address" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "invoice_phone" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "contact_person" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "contact_phone" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "contact_email" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "bookkeeping_mode" text;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "ai_features_enabled" boolean DEFAULT true NOT NULL;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "embedding_enabled" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "tax_location" jsonb;--> statement-breakpoint
ALTER TABLE "workspaces" ADD COLUMN "reporting_facts" jsonb;--> statement-breakpoint
ALTER TABLE "ai_model_choices" ADD CONSTRAINT "ai_model_choices_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "bank_accounts" ADD CONSTRAINT "bank_accounts_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "bank_accounts" ADD CONSTRAINT "bank_accounts_account" FOREIGN KEY ("workspace_id","ledger_account_id") REFERENCES "public"."accounts"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "exchange_rates" ADD CONSTRAINT "exchange_rates_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "exchange_rates" ADD CONSTRAINT "exchange_rates_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "accounting_periods" ADD CONSTRAINT "accounting_periods_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "accounting_periods" ADD CONSTRAINT "accounting_periods_closed_by_users_id_fk" FOREIGN KEY ("closed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_rule_versions" ADD CONSTRAINT "tax_rule_versions_rule_id_tax_rules_id_fk" FOREIGN KEY ("rule_id") REFERENCES "public"."tax_rules"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_rule_versions" ADD CONSTRAINT "tax_rule_versions_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_zone_claims" ADD CONSTRAINT "tax_zone_claims_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_zone_claims" ADD CONSTRAINT "tax_zone_claims_confirmed_by_users_id_fk" FOREIGN KEY ("confirmed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_zone_facts" ADD CONSTRAINT "tax_zone_facts_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_zone_facts" ADD CONSTRAINT "tax_zone_facts_confirmed_by_users_id_fk" FOREIGN KEY ("confirmed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_zone_facts" ADD CONSTRAINT "tax_zone_facts_claim" FOREIGN KEY ("workspace_id","zone_code") REFERENCES "public"."tax_zone_claims"("workspace_id","zone_code") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "workspace_invitations" ADD CONSTRAINT "workspace_invitations_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "workspace_invitations" ADD CONSTRAINT "workspace_invitations_invited_by_users_id_fk" FOREIGN KEY ("invited_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "workspace_invitations" ADD CONSTRAINT "workspace_invitations_accepted_by_users_id_fk" FOREIGN KEY ("accepted_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "workspace_invitations" ADD CONSTRAINT "workspace_invitations_role" FOREIGN KEY ("workspace_id","role_id") REFERENCES "public"."workspace_roles"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "workspace_verifications" ADD CONSTRAINT "workspace_verifications_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "workspace_verifications" ADD CONSTRAINT "workspace_verifications_requested_by_users_id_fk" FOREIGN KEY ("requested_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "workspace_verifications" ADD CONSTRAINT "workspace_verifications_decided_by_users_id_fk" FOREIGN KEY ("decided_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "bank_accounts_number" ON "bank_accounts" USING btree ("workspace_id","account_number");--> statement-breakpoint
CREATE UNIQUE INDEX "bank_accounts_ledger_account" ON "bank_accounts" USING btree ("workspace_id","ledger_account_id");--> statement-breakpoint
CREATE UNIQUE INDEX "exchange_rates_once" ON "exchange_rates" USING btree ("workspace_id","rate_date","quote_currency","source","source_reference");--> statement-breakpoint
CREATE INDEX "accounting_periods_days" ON "accounting_periods" USING btree ("workspace_id","start_date","end_date");--> statement-breakpoint
CREATE INDEX "tax_rule_versions_in_force" ON "tax_rule_versions" USING btree ("status","effective_from");--> statement-breakpoint
CREATE UNIQUE INDEX "workspace_invitations_pending" ON "workspace_invitations" USING btree ("workspace_id","email") WHERE accepted_at is null;--> statement-breakpoint
CREATE UNIQUE INDEX "workspace_verifications_pending" ON "workspace_verifications" USING btree ("workspace_id") WHERE status = 'pending';--> statement-breakpoint
CREATE INDEX "workspace_verifications_queue" ON "workspace_verifications" USING btree ("status","created_at");--> statement-breakpoint
CREATE INDEX "audit_logs_newest" ON "audit_logs" USING btree ("workspace_id","created_at","id");--> statement-breakpoint
CREATE INDEX "audit_logs_action" ON "audit_logs" USING btree ("workspace_id","action","created_at","id");--> statement-breakpoint
CREATE INDEX "audit_logs_entity_type" ON "audit_logs" USING btree ("workspace_id","entity_type","created_at","id");--> statement-breakpoint
CREATE INDEX "audit_logs_status" ON "audit_logs" USING btree ("workspace_id","status","created_at","id");