ALTER TABLE "password_resets" ADD COLUMN "needs_code" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "users" ADD COLUMN "is_password_typed" boolean DEFAULT false NOT NULL;