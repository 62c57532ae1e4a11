// Sends an SMS code to the phone number in a form, at most once a minute.
import { toast } from '@/platform/dialogs';
import { onHide, onShow } from '@/shell';
import { onScopeDispose, ref, type Ref } from 'vue';
import { sendCode, type CodePurpose } from './accountApi';
import { tell, type Ask } from './modalCall';
import { cleanNumber, isPhone } from './typed';

export interface SmsCode {
  /** The seconds until the next code may be sent. */
  secondsLeft: Readonly<Ref<number>>;
  /** Resolves with true when a code was sent. */
  send: () => Promise<boolean>;
  endPause: () => void;
}

export function useSmsCode(purpose: CodePurpose, phone: Ref<string>, ask: Ask): SmsCode {
  const secondsLeft = ref(0);
  let sentAt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = () => clearTimeout(timer);

  function count(): void {
    stop();
    const passed = Date.now() - sentAt;
    // A negative time means that the phone's clock was set back, which must not lock the button.
    secondsLeft.value = passed < 0 ? 0 : Math.max(0, 60 - Math.floor(passed / 1000));
    if (secondsLeft.value) timer = setTimeout(count, 1000 - (passed % 1000));
  }

  onShow(count);
  onHide(stop);
  onScopeDispose(stop);

  async function send(): Promise<boolean> {
    phone.value = cleanNumber(phone.value);
    if (!isPhone(phone.value)) {
      void tell(phone.value ? '请输入正确的手机号' : '请先输入手机号码');
      return false;
    }
    if (secondsLeft.value) return false;
    const failure = '验证码发送失败，请检查网络后再试';
    const answer = await ask('发送中', () => sendCode(purpose, phone.value), failure);
    if (answer === undefined) return false;
    if (answer !== 'OK') {
      void tell(answer || failure);
      return false;
    }
    void toast('发送成功');
    sentAt = Date.now();
    count();
    return true;
  }

  function endPause(): void {
    sentAt = 0;
    count();
  }

  return { secondsLeft, send, endPause };
}
