/*
 * Empties the record of sights before each test, and prints them if it fails.
 */
import { beforeEach } from 'vitest';
import { describeSights, forgetSights } from './lastSight.ts';

beforeEach(({ task, onTestFailed }) => {
  forgetSights();
  onTestFailed(async () => console.error(await describeSights(task.name)));
});
