// The figures behind a teacher's pay request, its checks and confirmations, and the request itself.
import { useLoaded } from '@/api/loaded';
import { shape, text } from '@/api/read';
import { failureText } from '@/api/refusal';
import { useAction } from '@/components/actions/useAction';
import { useKeptForm } from '@/components/form/useKeptForm';
import { payRefusal, payStates, type Payee, type SettleWorkNums } from '@/features/essays/pay';
import { modal, toast } from '@/platform/dialogs';
import { computed, ref, watch } from 'vue';
import { fetchDue, fetchHasBadRatings, fetchIsLimited, fetchPayRecords, sendPayRequest } from './payApi';

const warning = {
  title: '预警提示',
  content: '您在近期批改的作业中存在差评，请注意！',
  confirmText: '我知道了',
  showCancel: false,
};

const payeeCheck = {
  title: '温馨提示',
  content: '请您确认你的真实姓名和支付宝账号是否有误？如果有误请点击取消重新填写，无误点击确定即可提交！',
  costly: true,
};

export function useWithdrawal() {
  const due = useLoaded(fetchDue, '作业篇数加载失败，请重试');
  const records = useLoaded(fetchPayRecords, '提现记录加载失败，请重试');
  const hasBadRatings = useLoaded(fetchHasBadRatings);
  const limit = useLoaded(fetchIsLimited);
  const limitTx = computed(() => limit.value.value ?? true);

  /** A request counts as under review until the records show that none is. */
  const isCheck = ref(true);
  watch(records.value, (loaded) => {
    isCheck.value = loaded?.some(({ ifChecked }) => ifChecked === payStates.underReview) ?? true;
  });

  const form = useKeptForm(['pay'], shape({ alipayName: text, alipayAccount: text }));
  const { fields } = form;

  const loadAll = () => Promise.all([due.load(), records.load(), hasBadRatings.load(), limit.load()]);

  const { run: uploadPay, busy } = useAction(
    async (counts: SettleWorkNums, payee: Payee) => {
      try {
        await form.send(() => sendPayRequest(counts, payee, limitTx.value));
        isCheck.value = true;
        void toast('提交成功', { icon: 'success', duration: 2000 });
      } finally {
        // A refusal means that the figures are out of date, and a request without a response may have been stored.
        void loadAll();
      }
    },
    { failed: (failure) => failureText(failure, '提交失败，请稍后再试') },
  );

  async function txPrice(): Promise<void> {
    const tell = (words: string) => void toast(words, { duration: 2000 });
    const counts = due.value.value;
    if (!counts) return tell('作业篇数还未加载，请稍后再试');
    const payee = { alipayName: fields.alipayName.trim(), alipayAccount: fields.alipayAccount.trim() };
    const refusal = payRefusal({ counts, isLimited: limitTx.value, isUnderReview: isCheck.value, ...payee });
    if (refusal) {
      tell(refusal);
      // A correction may have passed, or a request may have been decided, since the figures were read.
      return void loadAll();
    }
    if (hasBadRatings.value.value && !(await modal(warning))) return;
    if (await modal(payeeCheck)) await uploadPay(counts, payee);
  }

  const loadDue = () => Promise.all([due.load(), hasBadRatings.load()]);

  return { due, records, limitTx, fields, busy, loadAll, loadDue, txPrice };
}
