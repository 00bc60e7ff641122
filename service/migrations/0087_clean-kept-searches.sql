-- What visitors of the help centre looked for was kept as they typed it.
insert into jobs (id, kind, input, due_at) values (gen_random_uuid(), 'clean kept searches', '{}', now());
