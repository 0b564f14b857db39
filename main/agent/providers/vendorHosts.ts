// Where the model vendors answer that fix their own hosts.
import { desktop } from '../../desktop.ts';
import { settings } from '../../settings.ts';

const LOOPBACK = /^https?:\/\/(?:127\.0\.0\.1|localhost|\[::1\])(?=[:/]|$)/;

/** One label of a host name: nothing that a user types may lead a key to another host. */
function label(text: string): string {
  if (!/^[a-z0-9-]+$/i.test(text)) throw new Error(`Not a part of a host name: ${text}`);
  return text;
}

/** An address as it is reached: itself, or the vendor that a development build names for all of them. */
export function reachedAt(address: string): string {
  const standIn = desktop().info.packaged ? '' : settings.vendorBase;
  return standIn && address && !LOOPBACK.test(address) ? `${standIn}/${address.replace(/^https?:\/\//, '')}` : address;
}

export const vendorHosts = {
  openai: () => reachedAt('https://api.openai.com/v1'),
  gemini: () => reachedAt('https://generativelanguage.googleapis.com/v1beta'),
  bedrockRuntime: (region: string) => reachedAt(`https://bedrock-runtime.${label(region)}.amazonaws.com`),
  bedrockControl: (region: string) => reachedAt(`https://bedrock.${label(region)}.amazonaws.com`),
  azure: (resourceName: string) => reachedAt(`https://${label(resourceName)}.openai.azure.com/openai/v1`),
};
