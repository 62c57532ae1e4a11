// The fields that registration and password reset share: a phone number, its SMS code and a new password. Only the number
// is kept on the phone.
import { ref, toRef } from 'vue';
import { shape, text } from '@/api/read';
import { useKeptForm } from '@/components/form/useKeptForm';
import type { CodePurpose } from './accountApi';
import { tell, type Ask } from './modalCall';
import { useSmsCode } from './smsCode';
import { cleanNumber, isPhone, shortestPassword } from './typed';

export function useNewPassword(purpose: CodePurpose, ask: Ask, noPassword: string) {
  const form = useKeptForm(['newPassword', purpose], shape({ phone: text }));
  const phone = toRef(form.fields, 'phone');
  const code = ref('');
  const password = ref('');

  function firstFault(): string {
    if (!phone.value) return '请输入手机号';
    if (!isPhone(phone.value)) return '请输入正确的手机号';
    if (!password.value) return noPassword;
    if (password.value.length < shortestPassword) return `密码至少需要${shortestPassword}位`;
    return code.value ? '' : '请输入验证码';
  }

  /** Returns false, and shows a toast, if a field is missing or invalid. */
  function isComplete(): boolean {
    phone.value = cleanNumber(phone.value);
    code.value = cleanNumber(code.value);
    const fault = firstFault();
    if (fault) void tell(fault);
    return !fault;
  }

  return {
    phone,
    code,
    password,
    sms: useSmsCode(purpose, phone, ask),
    isComplete,
    /** The id of the present attempt. A retry has the same one, also after a reload. */
    sessionId: () => form.sessionId,
    /** Call this when the service has the new password. */
    markSaved: () => form.markSaved(),
  };
}
