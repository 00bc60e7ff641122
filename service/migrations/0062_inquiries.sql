CREATE TABLE "inquiries" (
	"id" uuid PRIMARY KEY NOT NULL,
	"submission_key" text NOT NULL,
	"inquiry_type" text NOT NULL,
	"contact_name" text NOT NULL,
	"company_name" text NOT NULL,
	"contact_phone" text NOT NULL,
	"contact_email" text,
	"contact_channel" text,
	"start_timing" text,
	"project_stage" text,
	"budget_range" text,
	"description" text NOT NULL,
	"source" text,
	"campaign_slug" text,
	"invite_code" text,
	"consented_at" timestamp with time zone NOT NULL,
	"status" text DEFAULT 'new' NOT NULL,
	"admin_note" text,
	"assigned_to" uuid,
	"mailed_at" timestamp with time zone,
	"created_at" timestamp with time zone NOT NULL,
	"updated_at" timestamp with time zone NOT NULL,
	CONSTRAINT "inquiries_submission" UNIQUE("submission_key")
);
--> statement-breakpoint
ALTER TABLE "inquiries" ADD CONSTRAINT "inquiries_assigned_to_users_id_fk" FOREIGN KEY ("assigned_to") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "inquiries_newest" ON "inquiries" USING btree ("created_at");