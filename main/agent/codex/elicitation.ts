/*
 * Turns a question that a tool server asks through Codex into a form request for the user. Each
 * property of the requested schema becomes one field, and kindOf picks the kind of input from the
 * property's choices or type. Nothing is sent or kept here: the caller supplies the promptId that
 * ties an answer to its question.
 */
import type { AgentPromptField, AgentPromptRequest } from '#bridge/agent.ts';

interface Property {
  title?: string;
  description?: string;
  default?: string | number | boolean;
  type?: string;
  enum?: string[];
  oneOf?: { const: string; title?: string }[];
}
export interface ElicitationParams {
  mode?: string;
  serverName?: string;
  message?: string;
  requestedSchema?: { properties?: Record<string, Property>; required?: string[] };
}

/**
 * Choices are tested before the type, so { type: 'string', enum: ['a'] } is a list and not free
 * text. A missing or unknown type ends as 'string'.
 */
function kindOf({ type, enum: values, oneOf }: Property): Pick<AgentPromptField, 'type' | 'options'> {
  if (values) return { type: 'enum', options: values.map(value => ({ value, label: value })) };
  if (oneOf) {
    return { type: 'enum', options: oneOf.map(({ const: value, title }) => ({ value, label: title ?? value })) };
  }
  if (type === 'boolean') return { type };
  return { type: type === 'number' || type === 'integer' ? 'number' : 'string' };
}

/** The question of a tool server, as the form that the user fills in. */
export function elicitationToPrompt(promptId: string, params: ElicitationParams): AgentPromptRequest {
  // Without a schema the form has no fields, only its title and message.
  const { properties = {}, required = [] } = params.requestedSchema ?? {};
  return {
    promptId,
    kind: 'form',
    title: params.serverName ?? '',
    message: params.message || 'Please choose',
    fields: Object.entries(properties).map(([key, property]) => ({
      key,
      label: property.title || key,
      ...(property.description !== undefined && { description: property.description }),
      ...(property.default !== undefined && { default: property.default }),
      required: required.includes(key),
      ...kindOf(property),
    })),
  };
}
