// The address below which an AI assistant has its sockets. Both assistants use the same path, each on a host of its own.
import { apiOrigin } from '@/api/roots';
import { settings } from '@/settings';

const origins = { answer: settings.answerOrigin, math: settings.mathAssistantOrigin };

/** Without a host in the settings, the local service stands in for the assistant. */
export const assistantUrl = (assistant: keyof typeof origins): string =>
  `${origins[assistant] || `${apiOrigin}/outside/${assistant}`}/chat/aiQue`;
