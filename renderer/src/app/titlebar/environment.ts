/** The system's name, or all that the browser says where it is another one. */
export function osName(userAgent: string = navigator.userAgent): string {
  if (userAgent.includes('Mac OS X')) return 'macOS';
  return ['Windows', 'Linux'].find(name => userAgent.includes(name)) ?? userAgent;
}

export type Environment = readonly (readonly [label: string, value: string])[];

/** As it goes into a mail to the support; the time is in UTC. */
export function environmentText(rows: Environment, now = new Date()): string {
  return [...rows, ['Time', now.toISOString()] as const].map(([label, value]) => `${label}: ${value}`).join('\n');
}
