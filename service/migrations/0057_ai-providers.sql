CREATE TABLE "ai_hours" (
	"hour" timestamp with time zone NOT NULL,
	"task_type" text NOT NULL,
	"provider" text NOT NULL,
	"model" text NOT NULL,
	"is_standby" boolean NOT NULL,
	"requests" bigint DEFAULT 0 NOT NULL,
	"failures" bigint DEFAULT 0 NOT NULL,
	"milliseconds" bigint DEFAULT 0 NOT NULL,
	"measured" bigint DEFAULT 0 NOT NULL,
	"input_tokens" bigint DEFAULT 0 NOT NULL,
	"output_tokens" bigint DEFAULT 0 NOT NULL,
	"cached_tokens" bigint DEFAULT 0 NOT NULL,
	"kept" bigint DEFAULT 0 NOT NULL,
	"not_kept" bigint DEFAULT 0 NOT NULL,
	CONSTRAINT "ai_hours_hour_task_type_provider_model_is_standby_pk" PRIMARY KEY("hour","task_type","provider","model","is_standby")
);
--> statement-breakpoint
CREATE TABLE "ai_keys" (
	"id" uuid PRIMARY KEY NOT NULL,
	"fingerprint" text NOT NULL,
	"origin" text NOT NULL,
	"sealed" text NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "ai_providers" (
	"id" uuid PRIMARY KEY NOT NULL,
	"task_type" text NOT NULL,
	"place" integer,
	"provider" text NOT NULL,
	"model" text NOT NULL,
	"base_url" text NOT NULL,
	"key_id" uuid,
	"auth_mode" text,
	"system_prompt" text,
	"temperature" double precision,
	"max_tokens" integer,
	"embedding_model" text,
	"embedding_dimensions" integer,
	"embedding_base_url" text,
	"is_active" boolean DEFAULT true NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "prompt_modules" (
	"id" uuid PRIMARY KEY NOT NULL,
	"name" text NOT NULL,
	"category" text NOT NULL,
	"content" text NOT NULL,
	"description" text,
	"keywords" text[] NOT NULL,
	"priority" integer NOT NULL,
	"is_core" boolean NOT NULL,
	"is_active" boolean NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
ALTER TABLE "ai_providers" ADD CONSTRAINT "ai_providers_key_id_ai_keys_id_fk" FOREIGN KEY ("key_id") REFERENCES "public"."ai_keys"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "ai_keys_of_origin" ON "ai_keys" USING btree ("fingerprint","origin");--> statement-breakpoint
CREATE UNIQUE INDEX "ai_providers_global" ON "ai_providers" USING btree ("task_type") WHERE place is null;--> statement-breakpoint
CREATE INDEX "ai_calls_of_all" ON "ai_calls" USING btree ("created_at");