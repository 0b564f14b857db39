export const TEMPLATE_STEPS = ['accountOverview', 'chargeItemPanelSet', 'allAccounts', 'domainDashboard'] as const;

/** The templates that ask for something first. */
export type TemplateStep = (typeof TEMPLATE_STEPS)[number];

/** Also the default names of what is made from them. */
export const TEMPLATE_TITLES: Record<TemplateStep, string> = {
  accountOverview: 'bills:dashboard.overview.title',
  chargeItemPanelSet: 'bills:dashboard.chargeItemPanelSet',
  allAccounts: 'bills:dashboard.allAccounts.title',
  domainDashboard: 'bills:dashboard.domain.title',
};
