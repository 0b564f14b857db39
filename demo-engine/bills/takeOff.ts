import type { Queries } from '../database.ts';
import { sql, type Sql } from '../sql.ts';

/**
 * Takes cents and parts of them off an account's charges: `exact` has a row of day, item and cents for each. What is left of a
 * cent goes on to the month's next charge, service by service, so that they add up to what they should.
 */
export const takeOff = (queries: Queries, account: number, exact: Sql) =>
  queries.rows(sql`
    with exact as (${exact}), running as (
      select exact.*, sum(exact.cents) over (partition by date_trunc('month', day::timestamp) order by service_code, day, item) as upto
      from exact join items on items.id = item
    )
    insert into corrections
    select ${account}::int, day, item, round(upto) - round(upto - cents), false from running`);
