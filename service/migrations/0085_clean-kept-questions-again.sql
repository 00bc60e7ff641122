-- Words stayed that only an entry of a single operator used.
insert into jobs (id, kind, input, due_at) values (gen_random_uuid(), 'clean kept questions', '{}', now());
