import type { Engine } from '../engine.ts';
import { checkAnomalies } from './anomalyAlerts.ts';
import { checkBudgets } from './budgetAlerts.ts';

/** Sends the alerts that new charges call for. Nobody waits for the messages. */
export function tellOfCharges(engine: Engine): void {
  void checkBudgets(engine).then(() => checkAnomalies(engine));
}
