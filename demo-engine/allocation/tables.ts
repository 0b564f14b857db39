import { sql } from '../sql.ts';

/** The rules by which organisations divide costs. An empty month is the general rule; other months keep a copy. */
export const allocationTables = [
  sql`create table if not exists bound_accounts (
    ruleset_id text not null, month text not null, account_id text not null, access_id text not null,
    mode text not null, key text not null, number int generated always as identity,
    primary key (ruleset_id, month, account_id, access_id))`,
  sql`create table if not exists shares (
    ruleset_id text not null, month text not null, account_id text not null, access_id text not null,
    row_id text not null, unit_id text not null, coverage float8 not null,
    primary key (ruleset_id, month, account_id, access_id, row_id, unit_id))`,
  // "kept": the month has a copy of its own, whether it is in use or put away. "book": what a locked month froze.
  sql`create table if not exists ruleset_months (
    ruleset_id text not null, month text not null, custom boolean not null default false, kept boolean not null default false,
    locked boolean not null default false, book json, primary key (ruleset_id, month))`,
  sql`create table if not exists locked_charges (
    ruleset_id text not null, month text not null, entry int not null, account int not null, day date not null,
    item int not null, price int not null, invoice int not null, coupon int not null, quantity float8 not null,
    overridden boolean not null)`,
  sql`create index if not exists locked_charges_month on locked_charges (ruleset_id, month, entry)`,
];
