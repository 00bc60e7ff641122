CREATE TABLE "cash_day_sums" (
	"workspace_id" uuid NOT NULL,
	"day" date NOT NULL,
	"account_id" uuid NOT NULL,
	"received" bigint NOT NULL,
	"paid" bigint NOT NULL,
	CONSTRAINT "cash_day_sums_workspace_id_day_account_id_pk" PRIMARY KEY("workspace_id","day","account_id")
);
--> statement-breakpoint
ALTER TABLE "cash_day_sums" ADD CONSTRAINT "cash_day_sums_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;