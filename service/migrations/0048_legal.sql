CREATE TABLE "contract_attachments" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"contract_id" uuid NOT NULL,
	"file_url" text NOT NULL,
	"file_name" text NOT NULL,
	"mime_type" text,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contract_attachments_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "contract_numbers" (
	"workspace_id" uuid NOT NULL,
	"year" integer NOT NULL,
	"last" integer NOT NULL,
	CONSTRAINT "contract_numbers_workspace_id_year_pk" PRIMARY KEY("workspace_id","year")
);
--> statement-breakpoint
CREATE TABLE "contract_versions" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"contract_id" uuid NOT NULL,
	"version_no" integer NOT NULL,
	"version_type" text NOT NULL,
	"file_url" text,
	"file_name" text,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contract_versions_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "contracts" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"draft_id" uuid NOT NULL,
	"title" text NOT NULL,
	"contract_number" text,
	"contract_type" text NOT NULL,
	"party_a" text NOT NULL,
	"party_b" text NOT NULL,
	"counterparty_partner_id" uuid,
	"counterparty_credit_code" text,
	"counterparty_contact" text,
	"counterparty_phone" text,
	"contract_subject" text,
	"amount" bigint,
	"currency" text NOT NULL,
	"signed_date" date,
	"effective_date" date,
	"expiry_date" date,
	"auto_renewal" boolean NOT NULL,
	"renewal_notice_days" integer NOT NULL,
	"alert_days" integer[] NOT NULL,
	"status" text NOT NULL,
	"terminated_on" date,
	"remark" text,
	"file_url" text,
	"file_name" text,
	"extraction" jsonb NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contracts_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "contracts_amount" CHECK ("contracts"."amount" >= 0)
);
--> statement-breakpoint
CREATE TABLE "ingestion_batches" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "ingestion_batches_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "ingestion_items" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"batch_id" uuid NOT NULL,
	"position" integer NOT NULL,
	"file_url" text NOT NULL,
	"file_name" text NOT NULL,
	"mime_type" text,
	"status" text DEFAULT 'pending' NOT NULL,
	"plan_id" uuid,
	"draft" jsonb,
	"warnings" text[] DEFAULT '{}' NOT NULL,
	"error_code" text,
	"is_retryable" boolean DEFAULT false NOT NULL,
	"tries" integer DEFAULT 0 NOT NULL,
	CONSTRAINT "ingestion_items_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "contract_evidence_links" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"obligation_id" uuid NOT NULL,
	"evidence_type" text NOT NULL,
	"evidence_id" uuid NOT NULL,
	"allocated_amount" bigint,
	"currency" text NOT NULL,
	"status" text DEFAULT 'confirmed' NOT NULL,
	"reason" text,
	"match_method" text,
	"confidence" real,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"revoked_by" uuid,
	"revoked_at" timestamp with time zone,
	"revoke_reason" text,
	CONSTRAINT "contract_evidence_links_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "contract_evidence_links_amount" CHECK ("contract_evidence_links"."allocated_amount" >= 0)
);
--> statement-breakpoint
CREATE TABLE "contract_obligations" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"contract_id" uuid NOT NULL,
	"sequence_no" integer NOT NULL,
	"title" text NOT NULL,
	"direction" text NOT NULL,
	"planned_amount" bigint NOT NULL,
	"percentage" numeric(7, 4),
	"due_date" date NOT NULL,
	"terms" text,
	"resolution" text,
	"resolution_reason" text,
	"resolved_by" uuid,
	"resolved_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contract_obligations_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "contract_obligations_amount" CHECK ("contract_obligations"."planned_amount" >= 0)
);
--> statement-breakpoint
CREATE TABLE "demand_letters" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"draft_id" uuid,
	"debtor_name" text NOT NULL,
	"debtor_address" text NOT NULL,
	"debt_reason" text NOT NULL,
	"contract_number" text NOT NULL,
	"invoice_number" text NOT NULL,
	"letter_number" smallint NOT NULL,
	"delivery_method" text NOT NULL,
	"principal" bigint NOT NULL,
	"interest" bigint NOT NULL,
	"payment_due_date" date,
	"limitation_deadline" date NOT NULL,
	"content" text NOT NULL,
	"written_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "demand_letters_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "knowledge_items" (
	"id" uuid PRIMARY KEY DEFAULT gen_random_uuid() NOT NULL,
	"category" text NOT NULL,
	"question" text NOT NULL,
	"answer" text NOT NULL,
	"legal_basis" text,
	"tags" text[] DEFAULT '{}' NOT NULL,
	"sort_order" integer DEFAULT 100 NOT NULL,
	"authority_reference" text,
	"effective_date" date,
	"last_reviewed_at" date,
	"jurisdiction" text,
	"applicability" jsonb DEFAULT '{}'::jsonb NOT NULL,
	"review_status" text DEFAULT 'draft' NOT NULL,
	"is_published" boolean DEFAULT false NOT NULL,
	"vectorization_status" text,
	"embedding" real[],
	"embedding_model" text,
	"reviewed_by_actor" text,
	"published_by_actor" text,
	"legacy_governance_status" text,
	"legacy_superseded_by" uuid,
	"legacy_evidence_candidates" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "policy_documents" (
	"id" uuid PRIMARY KEY DEFAULT gen_random_uuid() NOT NULL,
	"title" text NOT NULL,
	"jurisdiction" text NOT NULL,
	"category" text NOT NULL,
	"source_owner" text,
	"source_name" text NOT NULL,
	"source_published_at" text,
	"canonical_url" text NOT NULL,
	"expires_on" date,
	"is_published" boolean DEFAULT false NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "policy_documents_address" UNIQUE("canonical_url")
);
--> statement-breakpoint
CREATE TABLE "policy_submissions" (
	"id" uuid PRIMARY KEY NOT NULL,
	"url" text NOT NULL,
	"plain_url" text NOT NULL,
	"submitted_title" text,
	"note" text,
	"submitted_by" uuid,
	"status" text NOT NULL,
	"dedup_match" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"review_note" text,
	"reviewed_by" uuid,
	"reviewed_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "contract_reminders" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"contract_id" uuid NOT NULL,
	"obligation_id" uuid,
	"days_before" integer,
	"remind_on" date NOT NULL,
	"due_date" date NOT NULL,
	"status" text DEFAULT 'pending' NOT NULL,
	"sent_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contract_reminders_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "legal_reminders" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"source_type" text NOT NULL,
	"source_id" uuid NOT NULL,
	"kind" text NOT NULL,
	"title" text NOT NULL,
	"due_date" date NOT NULL,
	"status" text DEFAULT 'pending' NOT NULL,
	"done_by" uuid,
	"done_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "legal_reminders_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "contract_clauses" (
	"workspace_id" uuid NOT NULL,
	"digest" text NOT NULL,
	"position" integer NOT NULL,
	"place" text,
	"clause_type" text NOT NULL,
	"content" text NOT NULL,
	CONSTRAINT "contract_clauses_workspace_id_digest_position_pk" PRIMARY KEY("workspace_id","digest","position")
);
--> statement-breakpoint
CREATE TABLE "contract_reviews" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"contract_id" uuid,
	"file_url" text NOT NULL,
	"file_name" text NOT NULL,
	"digest" text NOT NULL,
	"perspective" text NOT NULL,
	"focus" text,
	"playbook_id" text,
	"status" text DEFAULT 'pending' NOT NULL,
	"contract_type" text,
	"may_hold_wages" boolean DEFAULT true NOT NULL,
	"summary" text,
	"risk_items" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"missing_clauses" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"suggestions" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"risk_count" integer,
	"ai_confidence" real,
	"provider" text,
	"error_msg" text,
	"conversation" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"confirmed_at" timestamp with time zone,
	"confirmed_by" uuid,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contract_reviews_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "answer_records" ADD COLUMN "user_feedback" text;--> statement-breakpoint
ALTER TABLE "answer_records" ADD COLUMN "issue_type" text;--> statement-breakpoint
ALTER TABLE "answer_records" ADD COLUMN "feedback_comment" text;--> statement-breakpoint
ALTER TABLE "contract_attachments" ADD CONSTRAINT "contract_attachments_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_attachments" ADD CONSTRAINT "contract_attachments_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_attachments" ADD CONSTRAINT "contract_attachments_contract" FOREIGN KEY ("workspace_id","contract_id") REFERENCES "public"."contracts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_numbers" ADD CONSTRAINT "contract_numbers_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_versions" ADD CONSTRAINT "contract_versions_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_versions" ADD CONSTRAINT "contract_versions_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_versions" ADD CONSTRAINT "contract_versions_contract" FOREIGN KEY ("workspace_id","contract_id") REFERENCES "public"."contracts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contracts" ADD CONSTRAINT "contracts_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contracts" ADD CONSTRAINT "contracts_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "ingestion_batches" ADD CONSTRAINT "ingestion_batches_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "ingestion_batches" ADD CONSTRAINT "ingestion_batches_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "ingestion_items" ADD CONSTRAINT "ingestion_items_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "ingestion_items" ADD CONSTRAINT "ingestion_items_batch" FOREIGN KEY ("workspace_id","batch_id") REFERENCES "public"."ingestion_batches"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_evidence_links" ADD CONSTRAINT "contract_evidence_links_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_evidence_links" ADD CONSTRAINT "contract_evidence_links_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_evidence_links" ADD CONSTRAINT "contract_evidence_links_revoked_by_users_id_fk" FOREIGN KEY ("revoked_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_evidence_links" ADD CONSTRAINT "contract_evidence_links_obligation" FOREIGN KEY ("workspace_id","obligation_id") REFERENCES "public"."contract_obligations"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_obligations" ADD CONSTRAINT "contract_obligations_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_obligations" ADD CONSTRAINT "contract_obligations_resolved_by_users_id_fk" FOREIGN KEY ("resolved_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_obligations" ADD CONSTRAINT "contract_obligations_contract" FOREIGN KEY ("workspace_id","contract_id") REFERENCES "public"."contracts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "demand_letters" ADD CONSTRAINT "demand_letters_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "demand_letters" ADD CONSTRAINT "demand_letters_written_by_users_id_fk" FOREIGN KEY ("written_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "policy_submissions" ADD CONSTRAINT "policy_submissions_submitted_by_users_id_fk" FOREIGN KEY ("submitted_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "policy_submissions" ADD CONSTRAINT "policy_submissions_reviewed_by_users_id_fk" FOREIGN KEY ("reviewed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reminders" ADD CONSTRAINT "contract_reminders_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reminders" ADD CONSTRAINT "contract_reminders_contract" FOREIGN KEY ("workspace_id","contract_id") REFERENCES "public"."contracts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reminders" ADD CONSTRAINT "contract_reminders_duty" FOREIGN KEY ("workspace_id","obligation_id") REFERENCES "public"."contract_obligations"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "legal_reminders" ADD CONSTRAINT "legal_reminders_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "legal_reminders" ADD CONSTRAINT "legal_reminders_done_by_users_id_fk" FOREIGN KEY ("done_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_clauses" ADD CONSTRAINT "contract_clauses_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reviews" ADD CONSTRAINT "contract_reviews_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reviews" ADD CONSTRAINT "contract_reviews_confirmed_by_users_id_fk" FOREIGN KEY ("confirmed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reviews" ADD CONSTRAINT "contract_reviews_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reviews" ADD CONSTRAINT "contract_reviews_contract" FOREIGN KEY ("workspace_id","contract_id") REFERENCES "public"."contracts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "contract_attachments_file" ON "contract_attachments" USING btree ("workspace_id","contract_id","file_url");--> statement-breakpoint
CREATE UNIQUE INDEX "contract_versions_number" ON "contract_versions" USING btree ("workspace_id","contract_id","version_no");--> statement-breakpoint
CREATE UNIQUE INDEX "contracts_draft" ON "contracts" USING btree ("workspace_id","draft_id");--> statement-breakpoint
CREATE INDEX "contracts_newest" ON "contracts" USING btree ("workspace_id","created_at","id");--> statement-breakpoint
CREATE INDEX "contracts_end" ON "contracts" USING btree ("workspace_id","expiry_date") WHERE status = 'active';--> statement-breakpoint
CREATE INDEX "contracts_number" ON "contracts" USING btree ("workspace_id","contract_number");--> statement-breakpoint
CREATE INDEX "ingestion_batches_person" ON "ingestion_batches" USING btree ("workspace_id","created_by");--> statement-breakpoint
CREATE UNIQUE INDEX "ingestion_items_position" ON "ingestion_items" USING btree ("workspace_id","batch_id","position");--> statement-breakpoint
CREATE UNIQUE INDEX "contract_evidence_links_once" ON "contract_evidence_links" USING btree ("workspace_id","obligation_id","evidence_type","evidence_id") WHERE status = 'confirmed';--> statement-breakpoint
CREATE INDEX "contract_evidence_links_evidence" ON "contract_evidence_links" USING btree ("workspace_id","evidence_type","evidence_id") WHERE status = 'confirmed';--> statement-breakpoint
CREATE UNIQUE INDEX "contract_obligations_sequence" ON "contract_obligations" USING btree ("workspace_id","contract_id","sequence_no");--> statement-breakpoint
CREATE INDEX "contract_obligations_due" ON "contract_obligations" USING btree ("workspace_id","due_date");--> statement-breakpoint
CREATE UNIQUE INDEX "demand_letters_draft" ON "demand_letters" USING btree ("workspace_id","draft_id") WHERE draft_id is not null;--> statement-breakpoint
CREATE INDEX "knowledge_items_published" ON "knowledge_items" USING btree ("sort_order","id") WHERE is_published;--> statement-breakpoint
CREATE UNIQUE INDEX "policy_submissions_open" ON "policy_submissions" USING btree ("plain_url") WHERE status in ('pending', 'suspected_duplicate');--> statement-breakpoint
CREATE INDEX "policy_submissions_listed" ON "policy_submissions" USING btree ("status","created_at","id");--> statement-breakpoint
CREATE UNIQUE INDEX "contract_reminders_days" ON "contract_reminders" USING btree ("workspace_id","contract_id","days_before");--> statement-breakpoint
CREATE UNIQUE INDEX "contract_reminders_obligation" ON "contract_reminders" USING btree ("workspace_id","obligation_id");--> statement-breakpoint
CREATE INDEX "contract_reminders_pending" ON "contract_reminders" USING btree ("remind_on") WHERE status = 'pending';--> statement-breakpoint
CREATE UNIQUE INDEX "legal_reminders_source" ON "legal_reminders" USING btree ("workspace_id","source_type","source_id","kind");--> statement-breakpoint
CREATE INDEX "legal_reminders_due" ON "legal_reminders" USING btree ("workspace_id","due_date");--> statement-breakpoint
CREATE INDEX "contract_reviews_newest" ON "contract_reviews" USING btree ("workspace_id","created_at","id") WHERE contract_id is null;--> statement-breakpoint
CREATE INDEX "contract_reviews_digest" ON "contract_reviews" USING btree ("workspace_id","digest");--> statement-breakpoint
CREATE UNIQUE INDEX "contract_reviews_contract" ON "contract_reviews" USING btree ("workspace_id","contract_id");