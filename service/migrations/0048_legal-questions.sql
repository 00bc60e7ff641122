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
ALTER TABLE "answer_records" ADD COLUMN "user_feedback" text;--> statement-breakpoint
ALTER TABLE "answer_records" ADD COLUMN "issue_type" text;--> statement-breakpoint
ALTER TABLE "answer_records" ADD COLUMN "feedback_comment" text;--> statement-breakpoint
ALTER TABLE "policy_submissions" ADD CONSTRAINT "policy_submissions_submitted_by_users_id_fk" FOREIGN KEY ("submitted_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "policy_submissions" ADD CONSTRAINT "policy_submissions_reviewed_by_users_id_fk" FOREIGN KEY ("reviewed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "knowledge_items_published" ON "knowledge_items" USING btree ("sort_order","id") WHERE is_published;--> statement-breakpoint
CREATE UNIQUE INDEX "policy_submissions_open" ON "policy_submissions" USING btree ("plain_url") WHERE status in ('pending', 'suspected_duplicate');--> statement-breakpoint
CREATE INDEX "policy_submissions_listed" ON "policy_submissions" USING btree ("status","created_at","id");