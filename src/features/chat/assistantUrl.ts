// The socket address of an AI assistant. Both assistants use the same path, each on a host of its own.
import { apiOrigin } from '@/api/roots';
import { settings } from '@/settings';
import { socketUrl } from './ChatSocket';

const origins = { answer: settings.answerOrigin, math: settings.mathAssistantOrigin };

/** Without a host in the settings, the local service stands in for the assistant. */
export const assistantUrl = (assistant: keyof typeof origins): string =>
  socketUrl(`${origins[assistant] || `${apiOrigin}/outside/${assistant}`}/chat/aiQue`);
