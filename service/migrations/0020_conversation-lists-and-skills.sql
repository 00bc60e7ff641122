CREATE TABLE "agent_folders" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"user_id" uuid NOT NULL,
	"name" text NOT NULL,
	"sort_order" integer DEFAULT 0 NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "agent_folders_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "skill_preferences" (
	"workspace_id" uuid NOT NULL,
	"user_id" uuid NOT NULL,
	"skill_id" text NOT NULL,
	"pinned" boolean NOT NULL,
	"disabled" boolean NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "skill_preferences_workspace_id_user_id_skill_id_pk" PRIMARY KEY("workspace_id","user_id","skill_id")
);
--> statement-breakpoint
DROP INDEX "agent_sessions_newest";--> statement-breakpoint
ALTER TABLE "agent_runs" ADD COLUMN "skills" text[] DEFAULT '{}' NOT NULL;--> statement-breakpoint
ALTER TABLE "agent_sessions" ADD COLUMN "custom_name" text;--> statement-breakpoint
ALTER TABLE "agent_sessions" ADD COLUMN "pinned" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "agent_sessions" ADD COLUMN "folder_id" uuid;--> statement-breakpoint
ALTER TABLE "agent_sessions" ADD COLUMN "sort_order" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "agent_sessions" ADD COLUMN "status" text DEFAULT 'active' NOT NULL;--> statement-breakpoint
ALTER TABLE "agent_sessions" ADD COLUMN "source" text DEFAULT 'cloud' NOT NULL;--> statement-breakpoint
ALTER TABLE "agent_folders" ADD CONSTRAINT "agent_folders_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "agent_folders" ADD CONSTRAINT "agent_folders_user_id_users_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."users"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "skill_preferences" ADD CONSTRAINT "skill_preferences_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "skill_preferences" ADD CONSTRAINT "skill_preferences_user_id_users_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."users"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "agent_sessions" ADD CONSTRAINT "agent_sessions_folder" FOREIGN KEY ("workspace_id","folder_id") REFERENCES "public"."agent_folders"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "agent_runs_live" ON "agent_runs" USING btree ("workspace_id","session_id") WHERE status in ('queued', 'running');--> statement-breakpoint
CREATE INDEX "agent_sessions_listed" ON "agent_sessions" USING btree ("workspace_id","user_id","status","pinned","last_activity_at","id");--> statement-breakpoint
CREATE INDEX "agent_sessions_in_folder" ON "agent_sessions" USING btree ("workspace_id","folder_id");