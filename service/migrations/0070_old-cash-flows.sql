CREATE TABLE "opening_cash_flows" (
	"workspace_id" uuid NOT NULL,
	"form" text NOT NULL,
	"line_no" integer NOT NULL,
	"amount" bigint NOT NULL,
	CONSTRAINT "opening_cash_flows_workspace_id_form_line_no_pk" PRIMARY KEY("workspace_id","form","line_no")
);
--> statement-breakpoint
ALTER TABLE "opening_cash_flows" ADD CONSTRAINT "opening_cash_flows_books" FOREIGN KEY ("workspace_id") REFERENCES "public"."books"("workspace_id") ON DELETE cascade ON UPDATE no action;