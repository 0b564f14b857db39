export type Level = 'INFO' | 'WARN' | 'ERROR';

/** One line: time, level, source, message. The client's log viewer and its start-up errors rely on this order. */
export function log(level: Level, source: string, message: string): void {
  process.stdout.write(`${new Date().toISOString()} ${level} ${source} ${message.replace(/\s*\n\s*/g, ' | ')}\n`);
}
