// The state of the SMS check that comes before signing. The app sends the requests and reports their outcomes.
import { GetPhone } from '@/utils/dateUtils';
import { computed, onScopeDispose, reactive, ref } from 'vue';
import type { Host } from './host';

const pauseSeconds = 60;

/** A number that does not have eleven digits is shown as it came. */
function maskedPhone(phonenumber: string): string {
  const digits = phonenumber.replace(/\D/g, '');
  return digits.length === 11 ? GetPhone(digits) : phonenumber;
}

export function useCodeCheck(host: Host) {
  const phase = ref<'unverified' | 'asking' | 'verified'>('unverified');
  const code = ref('');
  const note = ref<{ text: string; isError: boolean }>();
  const showError = (text: string) => (note.value = { text, isError: true });

  /** It is `pauseSeconds` from the tap until the first second after the code was sent, and 0 when a code may be sent. */
  const secondsLeft = ref(0);
  let timer: ReturnType<typeof setInterval> | undefined;
  onScopeDispose(() => clearInterval(timer));

  function startCountdown() {
    const sentAt = Date.now();
    clearInterval(timer);
    timer = setInterval(() => {
      secondsLeft.value = Math.max(0, pauseSeconds - Math.round(Math.abs(Date.now() - sentAt) / 1000));
      if (secondsLeft.value === 0) clearInterval(timer);
    }, 1000);
  }

  return reactive({
    phase,
    code,
    note,
    canSend: computed(() => secondsLeft.value === 0),
    sendText: computed(() => {
      if (secondsLeft.value === 0) return '发送验证码';
      return secondsLeft.value === pauseSeconds ? '发送中...' : `重发(${secondsLeft.value}s)`;
    }),

    /** A running countdown goes on, because the service would not send another code before its end. */
    openCodeModal() {
      note.value = undefined;
      code.value = '';
      phase.value = 'asking';
    },
    cancel() {
      phase.value = 'unverified';
    },
    sendCode() {
      note.value = undefined;
      secondsLeft.value = pauseSeconds;
      host.post({ type: 'sendCode' });
    },
    confirmCode() {
      if (code.value.trim()) host.post({ type: 'veryCode', code: code.value.trim() });
      else showError('请输入验证码');
    },

    codeWasSent(phonenumber: string) {
      note.value = { text: `已向手机号${maskedPhone(phonenumber)}发送验证码，请查收`, isError: false };
      startCountdown();
    },
    codeWasNotSent() {
      showError('发送验证码失败');
      secondsLeft.value = 0;
    },
    codeWasChecked(isRight: boolean) {
      if (isRight) phase.value = 'verified';
      else showError('验证码错误');
    },
  });
}

export type CodeCheck = ReturnType<typeof useCodeCheck>;
