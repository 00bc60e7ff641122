CREATE TABLE "doc_articles" (
	"id" uuid PRIMARY KEY NOT NULL,
	"category" text NOT NULL,
	"title" text NOT NULL,
	"summary" text NOT NULL,
	"url" text NOT NULL,
	"tags" text[] NOT NULL,
	"is_published" boolean DEFAULT true NOT NULL,
	"sort_order" integer DEFAULT 0 NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "help_faqs" (
	"id" uuid PRIMARY KEY NOT NULL,
	"site_key" text NOT NULL,
	"category" text NOT NULL,
	"question" text NOT NULL,
	"answer" text NOT NULL,
	"is_popular" boolean DEFAULT false NOT NULL,
	"is_published" boolean DEFAULT true NOT NULL,
	"sort_order" integer DEFAULT 0 NOT NULL,
	"view_count" integer DEFAULT 0 NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "help_guides" (
	"id" uuid PRIMARY KEY NOT NULL,
	"site_key" text NOT NULL,
	"category" text NOT NULL,
	"title" text NOT NULL,
	"description" text NOT NULL,
	"duration" text NOT NULL,
	"icon" text NOT NULL,
	"url" text NOT NULL,
	"is_published" boolean DEFAULT true NOT NULL,
	"sort_order" integer DEFAULT 0 NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "help_searches" (
	"site_key" text NOT NULL,
	"day" date NOT NULL,
	"word" text NOT NULL,
	"count" integer NOT NULL,
	"is_in_vain" boolean NOT NULL,
	CONSTRAINT "help_searches_site_key_day_word_pk" PRIMARY KEY("site_key","day","word")
);
--> statement-breakpoint
CREATE TABLE "help_tickets" (
	"id" uuid PRIMARY KEY NOT NULL,
	"site_key" text NOT NULL,
	"category" text NOT NULL,
	"subject" text NOT NULL,
	"description" text NOT NULL,
	"contact_email" text,
	"status" text DEFAULT 'open' NOT NULL,
	"admin_reply" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "help_votes" (
	"id" uuid PRIMARY KEY NOT NULL,
	"faq_id" uuid,
	"visitor" text NOT NULL,
	"is_helpful" boolean NOT NULL,
	"comment" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
ALTER TABLE "notifications" ADD COLUMN "withdrawn_at" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "help_votes" ADD CONSTRAINT "help_votes_faq_id_help_faqs_id_fk" FOREIGN KEY ("faq_id") REFERENCES "public"."help_faqs"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "help_tickets_newest" ON "help_tickets" USING btree ("created_at");--> statement-breakpoint
CREATE INDEX "help_tickets_contact" ON "help_tickets" USING btree ("contact_email");--> statement-breakpoint
CREATE UNIQUE INDEX "help_votes_once" ON "help_votes" USING btree ("faq_id","visitor");--> statement-breakpoint
CREATE INDEX "help_votes_newest" ON "help_votes" USING btree ("created_at");