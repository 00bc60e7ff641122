CREATE TABLE "account_choices" (
	"workspace_id" uuid NOT NULL,
	"role" text NOT NULL,
	"about" text NOT NULL,
	"account_id" uuid NOT NULL,
	CONSTRAINT "account_choices_workspace_id_role_about_pk" PRIMARY KEY("workspace_id","role","about")
);
--> statement-breakpoint
ALTER TABLE "account_choices" ADD CONSTRAINT "account_choices_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "account_choices" ADD CONSTRAINT "account_choices_account" FOREIGN KEY ("workspace_id","account_id") REFERENCES "public"."accounts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;