import { apiRequest } from './apiRequest.ts';

export interface EngineUser {
  id: string;
  email: string;
  fullName: string;
  avatar: string;
  /** The language in which the engine writes to this user. */
  language: string;
}

/** The engine knows two languages: traditional Chinese reads English, too. */
export function engineLanguage(language: string): 'zh' | 'en' {
  return language === 'zh' ? 'zh' : 'en';
}

export function getUser() {
  return apiRequest<{ user?: EngineUser }>({ method: 'GET', path: '/v1/qan/user', auth: true });
}

export async function setUserLanguage(language: string): Promise<void> {
  const body = { language: engineLanguage(language) };
  await apiRequest({ method: 'POST', path: '/v1/qan/user', body, auth: true });
}
