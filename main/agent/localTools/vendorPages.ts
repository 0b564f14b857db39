/** Pages of the tools' makers, for the user's browser. */
export const INSTALL_GUIDES = {
  claude: 'https://code.claude.com/docs/en/setup',
  codex: 'https://developers.openai.com/codex/cli',
  codebuddy: 'https://www.codebuddy.cn/docs/cli/installation',
};
export const CLAUDE_USAGE_URL = 'https://claude.ai/settings/billing';
export const CODEBUDDY_USAGE_URL = 'https://www.codebuddy.cn/profile/plans-usage';
