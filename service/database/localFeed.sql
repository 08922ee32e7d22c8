-- The local stand-in for the hosted change feed: tells the service which document changed.

create or replace function public.tell_studio_change() returns trigger language plpgsql as $$
begin
  perform pg_notify(
    'studio_docs',
    json_build_object('type', tg_op, 'key', json_build_array(new.owner_id, new.kind, new.id))::text
  );
  return null;
end $$;

create or replace trigger tell_studio_change after insert or update on public.studio_docs
for each row execute function public.tell_studio_change();
