CREATE TABLE "operator_reminders" (
	"user_id" uuid NOT NULL,
	"about" text NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "operator_reminders_user_id_about_pk" PRIMARY KEY("user_id","about")
);
--> statement-breakpoint
ALTER TABLE "operator_reminders" ADD CONSTRAINT "operator_reminders_user_id_users_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."users"("id") ON DELETE cascade ON UPDATE no action;