-- The Studio's documents and images in a hosted Supabase project: run it in the SQL editor as it stands.
-- Running it again changes nothing. The local service runs the same file.

create table if not exists public.studio_docs (
  owner_id text not null,
  kind text not null,
  id text not null,
  team_id text,
  -- json, not jsonb: a document comes back exactly as it was written, field order included.
  data json,
  rev integer not null,
  updated_at timestamptz not null,
  deleted_at timestamptz,
  primary key (owner_id, kind, id)
);
create index if not exists studio_docs_by_change on public.studio_docs (updated_at, id);
create index if not exists studio_docs_by_team on public.studio_docs (team_id) where team_id is not null;

-- Who may read the documents that carry a team.
create table if not exists public.studio_team_members (
  team_id text not null,
  user_id text not null,
  primary key (team_id, user_id)
);

create or replace function public.studio_user() returns text
language sql stable set search_path = '' as
$$ select auth.jwt() ->> 'sub' $$;

create or replace function public.studio_teams() returns setof text
language sql stable security definer set search_path = '' as
$$ select team_id from public.studio_team_members where user_id = auth.jwt() ->> 'sub' $$;

-- Later than every change before it, even when the clock was set back: devices read on from the latest
-- change they know.
create or replace function public.studio_next_change() returns timestamptz
language sql volatile security definer set search_path = '' as
$$ select greatest(clock_timestamp(), (select max(updated_at) from public.studio_docs) + interval '1 microsecond') $$;

alter table public.studio_docs enable row level security;
alter table public.studio_team_members enable row level security;

drop policy if exists "own and team documents" on public.studio_docs;
create policy "own and team documents" on public.studio_docs for select
  using (owner_id = (select public.studio_user()) or team_id in (select public.studio_teams()));

drop policy if exists "own memberships" on public.studio_team_members;
create policy "own memberships" on public.studio_team_members for select
  using (user_id = (select public.studio_user()));

revoke all on public.studio_docs, public.studio_team_members from anon, authenticated;
grant select on public.studio_docs, public.studio_team_members to authenticated;

-- The only way to write: stores the caller's document when nothing changed since the revision it is based on,
-- else answers with the row as it stands.
create or replace function public.studio_put(
  p_kind text,
  p_id text,
  p_data json,
  p_base_rev integer,
  p_team_id text default null,
  p_deleted boolean default false
) returns json
language plpgsql volatile security definer set search_path = '' as $$
declare
  me text := auth.jwt() ->> 'sub';
  team text;
  stored public.studio_docs;
begin
  if me is null then
    raise exception 'Sign in to store documents.' using errcode = '28000';
  end if;
  if octet_length(p_data::text) > 32 * 1024 * 1024 then
    raise exception 'This document is larger than the 32 MB that can be stored.' using errcode = '54000';
  end if;
  -- Someone who has left a team goes on saving, for themselves alone.
  select team_id into team from public.studio_team_members where team_id = p_team_id and user_id = me;

  if p_base_rev = 0 then
    insert into public.studio_docs (owner_id, kind, id, team_id, data, rev, updated_at, deleted_at)
    values (me, p_kind, p_id, team, p_data, 1, public.studio_next_change(), case when p_deleted then now() end)
    on conflict do nothing
    returning * into stored;
  else
    update public.studio_docs
    set team_id = team, data = p_data, rev = rev + 1, updated_at = public.studio_next_change(),
        deleted_at = case when p_deleted then coalesce(deleted_at, now()) end
    where owner_id = me and kind = p_kind and id = p_id and rev = p_base_rev
    returning * into stored;
  end if;
  if found then
    return json_build_object('ok', true, 'rev', stored.rev, 'updated_at', stored.updated_at, 'row', null);
  end if;

  select * into stored from public.studio_docs where owner_id = me and kind = p_kind and id = p_id;
  return json_build_object(
    'ok', false, 'rev', stored.rev, 'updated_at', stored.updated_at,
    'row', case when found then row_to_json(stored) end
  );
end $$;

revoke execute on function public.studio_next_change() from public, anon, authenticated;
grant execute on function public.studio_put(text, text, json, integer, text, boolean) to anon, authenticated;

-- Changes reach other devices at once.
do $$ begin
  alter publication supabase_realtime add table public.studio_docs;
exception when duplicate_object then null;
end $$;

-- Images: one object for each content, under its owner's id and named by its SHA-256.
insert into storage.buckets (id, name, public) values ('studio-blobs', 'studio-blobs', false)
on conflict do nothing;

-- An image is shared by sharing a document that shows it.
create or replace function public.studio_shares_blob(object_name text) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.studio_docs
    where owner_id = split_part(object_name, '/', 1)
      and team_id in (select public.studio_teams())
      and deleted_at is null
      and position('pv-blob:' || split_part(object_name, '/', 2) in data::text) > 0
  )
$$;

drop policy if exists "own and shared images" on storage.objects;
create policy "own and shared images" on storage.objects for select to authenticated
  using (
    bucket_id = 'studio-blobs'
    and ((storage.foldername(name))[1] = (select public.studio_user()) or public.studio_shares_blob(name))
  );

drop policy if exists "store own images" on storage.objects;
create policy "store own images" on storage.objects for insert to authenticated
  with check (bucket_id = 'studio-blobs' and (storage.foldername(name))[1] = (select public.studio_user()));
