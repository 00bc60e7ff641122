CREATE TABLE "draft_bookings" (
	"workspace_id" uuid NOT NULL,
	"draft_session_id" text NOT NULL,
	"draft_entry_id" text NOT NULL,
	"entry_id" uuid NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "draft_bookings_workspace_id_draft_session_id_draft_entry_id_pk" PRIMARY KEY("workspace_id","draft_session_id","draft_entry_id")
);
--> statement-breakpoint
DROP INDEX "action_plans_subject";--> statement-breakpoint
ALTER TABLE "action_plans" ADD COLUMN "subjects" text[] DEFAULT '{}' NOT NULL;--> statement-breakpoint
ALTER TABLE "draft_bookings" ADD CONSTRAINT "draft_bookings_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "draft_bookings" ADD CONSTRAINT "draft_bookings_entry" FOREIGN KEY ("workspace_id","entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "draft_bookings_of_entry" ON "draft_bookings" USING btree ("workspace_id","entry_id");--> statement-breakpoint
CREATE INDEX "action_plans_open" ON "action_plans" USING btree ("workspace_id","user_id","expires_at") WHERE status = 'pending';--> statement-breakpoint
ALTER TABLE "action_plans" DROP COLUMN "subject";