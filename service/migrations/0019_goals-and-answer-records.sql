CREATE TABLE "chat_goals" (
	"workspace_id" uuid NOT NULL,
	"chat_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"user_id" uuid NOT NULL,
	"objective" text NOT NULL,
	"status" text NOT NULL,
	"token_budget" bigint,
	"tokens_used" bigint DEFAULT 0 NOT NULL,
	"milliseconds_used" bigint DEFAULT 0 NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "chat_goals_workspace_id_chat_id_pk" PRIMARY KEY("workspace_id","chat_id")
);
--> statement-breakpoint
CREATE TABLE "answer_records" (
	"id" uuid PRIMARY KEY NOT NULL,
	"day" date NOT NULL,
	"outcome" text NOT NULL,
	"category" text NOT NULL,
	"region" text NOT NULL,
	"sources" jsonb NOT NULL
);
--> statement-breakpoint
ALTER TABLE "agent_chats" ADD COLUMN "summary" text;--> statement-breakpoint
ALTER TABLE "agent_chats" ADD COLUMN "summarised_to" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "agent_runs" ADD COLUMN "channel" text;--> statement-breakpoint
ALTER TABLE "chat_goals" ADD CONSTRAINT "chat_goals_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "chat_goals" ADD CONSTRAINT "chat_goals_user_id_users_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."users"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "chat_goals" ADD CONSTRAINT "chat_goals_chat" FOREIGN KEY ("workspace_id","chat_id") REFERENCES "public"."agent_chats"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "answer_records_day" ON "answer_records" USING btree ("day");