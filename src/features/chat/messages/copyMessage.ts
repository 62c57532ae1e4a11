// Copies the text of a chat message.
import { copyText } from '@/components/actions/copyText';

export const copyMessage = (content: string) => copyText(content, '复制成功');
