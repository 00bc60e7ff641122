CREATE TABLE "ai_reply_cache" (
	"workspace_id" uuid NOT NULL,
	"hash" text NOT NULL,
	"key" text NOT NULL,
	"reply" text NOT NULL,
	"expires_at" timestamp with time zone NOT NULL,
	CONSTRAINT "ai_reply_cache_workspace_id_hash_pk" PRIMARY KEY("workspace_id","hash")
);
--> statement-breakpoint
CREATE TABLE "learning_habits" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"key_hash" text NOT NULL,
	"words" text NOT NULL,
	"account_id" uuid,
	"occurrence_count" integer NOT NULL,
	"conflict_count" integer NOT NULL,
	"lifecycle_state" text NOT NULL,
	"is_stopped" boolean DEFAULT false NOT NULL,
	"last_posted_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "learning_habits_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "learning_suggestions" (
	"workspace_id" uuid NOT NULL,
	"entry_id" uuid NOT NULL,
	"account_id" uuid,
	"asked_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "learning_suggestions_workspace_id_entry_id_pk" PRIMARY KEY("workspace_id","entry_id")
);
--> statement-breakpoint
ALTER TABLE "learning_cases" DROP CONSTRAINT "learning_cases_voucher";
--> statement-breakpoint
DROP INDEX "learning_cases_entry";--> statement-breakpoint
ALTER TABLE "learning_cases" ADD COLUMN "is_stopped" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "learning_cases" ADD COLUMN "learned_at" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "learning_cases" ADD COLUMN "habit_hash" text;--> statement-breakpoint
ALTER TABLE "learning_cases" ADD COLUMN "account_id" uuid;--> statement-breakpoint
ALTER TABLE "ai_reply_cache" ADD CONSTRAINT "ai_reply_cache_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "learning_habits" ADD CONSTRAINT "learning_habits_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "learning_habits" ADD CONSTRAINT "learning_habits_account" FOREIGN KEY ("workspace_id","account_id") REFERENCES "public"."accounts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "learning_suggestions" ADD CONSTRAINT "learning_suggestions_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "learning_suggestions" ADD CONSTRAINT "learning_suggestions_voucher" FOREIGN KEY ("workspace_id","entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "learning_habits_key" ON "learning_habits" USING btree ("workspace_id","key_hash");--> statement-breakpoint
CREATE INDEX "learning_suggestions_waiting" ON "learning_suggestions" USING btree ("workspace_id") WHERE asked_at is null;--> statement-breakpoint
CREATE UNIQUE INDEX "learning_cases_record" ON "learning_cases" USING btree ("workspace_id","entry_id","source_action");--> statement-breakpoint
CREATE INDEX "learning_cases_waiting" ON "learning_cases" USING btree ("workspace_id","id") WHERE source_action = 'journal_posted' and case when lifecycle_state in ('warming', 'active')
  then learned_at is null else habit_hash is not null end;--> statement-breakpoint
CREATE INDEX "learning_cases_habit" ON "learning_cases" USING btree ("workspace_id","habit_hash") WHERE habit_hash is not null;