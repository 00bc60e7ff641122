-- Questions were kept as they were typed, but for the names that somebody's books knew.
insert into jobs (id, kind, input, due_at) values (gen_random_uuid(), 'clean kept questions', '{}', now());
