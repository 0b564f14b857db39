/** What every question about the bill of all accounts has in common: all of them, by service. */
export const ALL_ACCOUNTS = { groupBy: 'service', userShareOnly: false, teamShareOnly: { enabled: false, teamId: '' } };
