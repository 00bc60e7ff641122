CREATE TABLE "knowledge_index" (
	"item_id" uuid PRIMARY KEY NOT NULL,
	"version" integer NOT NULL,
	"place" text,
	"words" "tsvector" NOT NULL,
	"embedding" real[],
	"embedding_model" text
);
--> statement-breakpoint
CREATE TABLE "regulation_changes" (
	"id" uuid PRIMARY KEY NOT NULL,
	"snapshot_id" uuid NOT NULL,
	"status" text DEFAULT 'pending_review' NOT NULL,
	"body_preview" text NOT NULL,
	"previous_body_preview" text,
	"added_lines" integer NOT NULL,
	"removed_lines" integer NOT NULL,
	"suggested_question" text NOT NULL,
	"suggested_answer" text NOT NULL,
	"knowledge_item_id" uuid,
	"converted_at" timestamp with time zone,
	"rule_version_id" uuid,
	"rule_converted_at" timestamp with time zone,
	"decided_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "regulation_changes_snapshot" UNIQUE("snapshot_id")
);
--> statement-breakpoint
CREATE TABLE "regulation_snapshots" (
	"id" uuid PRIMARY KEY NOT NULL,
	"source_id" uuid NOT NULL,
	"url" text NOT NULL,
	"title" text NOT NULL,
	"body" text NOT NULL,
	"hash" text NOT NULL,
	"status_code" integer NOT NULL,
	"sketch" integer[] NOT NULL,
	"captured_at" timestamp with time zone NOT NULL,
	"last_seen_at" timestamp with time zone NOT NULL,
	CONSTRAINT "regulation_snapshots_text" UNIQUE("source_id","url","hash")
);
--> statement-breakpoint
CREATE TABLE "regulation_sources" (
	"id" uuid PRIMARY KEY NOT NULL,
	"name" text NOT NULL,
	"source_owner" text NOT NULL,
	"jurisdiction" text NOT NULL,
	"coverage_categories" text[] DEFAULT '{}' NOT NULL,
	"source_url" text NOT NULL,
	"plain_url" text NOT NULL,
	"discovery_mode" text NOT NULL,
	"is_enabled" boolean DEFAULT true NOT NULL,
	"hours_between" integer DEFAULT 24 NOT NULL,
	"due_at" timestamp with time zone NOT NULL,
	"leased_until" timestamp with time zone,
	"last_checked_at" timestamp with time zone,
	"last_article_success_at" timestamp with time zone,
	"last_discovered" integer DEFAULT 0 NOT NULL,
	"last_accepted" integer DEFAULT 0 NOT NULL,
	"consecutive_failures" integer DEFAULT 0 NOT NULL,
	"last_failure" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "regulation_sources_address" UNIQUE("plain_url")
);
--> statement-breakpoint
ALTER TABLE "knowledge_items" ADD COLUMN "version" integer DEFAULT 1 NOT NULL;--> statement-breakpoint
ALTER TABLE "knowledge_items" ADD COLUMN "supersedes_id" uuid;--> statement-breakpoint
ALTER TABLE "answer_records" ADD COLUMN "excerpt" text;--> statement-breakpoint
ALTER TABLE "answer_records" ADD COLUMN "covered_on" date;--> statement-breakpoint
ALTER TABLE "answer_records" ADD COLUMN "feedback_status" text;--> statement-breakpoint
ALTER TABLE "knowledge_index" ADD CONSTRAINT "knowledge_index_item_id_knowledge_items_id_fk" FOREIGN KEY ("item_id") REFERENCES "public"."knowledge_items"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "regulation_changes" ADD CONSTRAINT "regulation_changes_snapshot_id_regulation_snapshots_id_fk" FOREIGN KEY ("snapshot_id") REFERENCES "public"."regulation_snapshots"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "regulation_changes" ADD CONSTRAINT "regulation_changes_knowledge_item_id_knowledge_items_id_fk" FOREIGN KEY ("knowledge_item_id") REFERENCES "public"."knowledge_items"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "regulation_changes" ADD CONSTRAINT "regulation_changes_rule_version_id_tax_rule_versions_id_fk" FOREIGN KEY ("rule_version_id") REFERENCES "public"."tax_rule_versions"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "regulation_changes" ADD CONSTRAINT "regulation_changes_decided_by_users_id_fk" FOREIGN KEY ("decided_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "regulation_snapshots" ADD CONSTRAINT "regulation_snapshots_source_id_regulation_sources_id_fk" FOREIGN KEY ("source_id") REFERENCES "public"."regulation_sources"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "knowledge_index_words" ON "knowledge_index" USING gin ("words");--> statement-breakpoint
CREATE INDEX "regulation_changes_listed" ON "regulation_changes" USING btree ("status","created_at","id");--> statement-breakpoint
CREATE INDEX "regulation_snapshots_sketch" ON "regulation_snapshots" USING gin ("sketch");--> statement-breakpoint
ALTER TABLE "knowledge_items" ADD CONSTRAINT "knowledge_items_supersedes_id_knowledge_items_id_fk" FOREIGN KEY ("supersedes_id") REFERENCES "public"."knowledge_items"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "answer_records_feedback" ON "answer_records" USING btree ("feedback_status","day");--> statement-breakpoint
ALTER TABLE "knowledge_items" DROP COLUMN "embedding";--> statement-breakpoint
ALTER TABLE "knowledge_items" DROP COLUMN "embedding_model";