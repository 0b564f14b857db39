type Panel = { dataSource?: { domainId?: string } };

/** The panels of a dashboard. Whatever a client has stored in another form is left alone. */
export function panelsIn(text: string): Panel[] | undefined {
  try {
    const panels: unknown = JSON.parse(text);
    return Array.isArray(panels) && panels.every(panel => typeof panel === 'object' && panel) ? panels : undefined;
  } catch {
    return undefined;
  }
}
