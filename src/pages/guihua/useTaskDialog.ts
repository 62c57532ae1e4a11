// The dialog about one task of the day: editing it, deleting it, checking it in, or showing how it was checked in.
import { number, text } from '@/api/read';
import { currentOwner } from '@/api/user';
import { isPracticeTask, validatePlanTaskForm } from '@/features/planner/planTaskRules';
import { planInstant, type PlanTask } from '@/features/planner/userPlan';
import { previewImage } from '@/platform/media';
import { onBackPress } from '@/shell';
import { computed, ref, shallowRef, watch, type Ref } from 'vue';
import type { DialogForm, DialogMode, FieldUpdate } from './dialogFields';
import type { TaskChange } from './unsentChanges';
import { useCheckinPhotos } from './useCheckinPhotos';
import type { DayPlanState, SaveOptions, TaskReference } from './useDayPlan';

/**
 * `opened` carries the whole state of the dialog: undefined means closed, and its mode decides
 * which fields, images and action apply. It pairs the mode with a reference to the task, which
 * `day` can test for being current before and after a save.
 */
export function useTaskDialog(day: DayPlanState, date: Readonly<Ref<string>>) {
  const opened = shallowRef<{ mode: DialogMode; reference: TaskReference }>();
  const form = shallowRef<DialogForm>({});
  const dialogError = ref('');
  const photos = useCheckinPhotos(opened);
  const busy = computed(() => day.taskSaving.value || photos.imageUploading.value);
  // A finished check-in shows the pictures stored with the task, or none where it has no list. The
  // other modes show what is being uploaded now.
  const images = computed(() =>
    opened.value?.mode === 'detail'
      ? (opened.value.reference.task.taskImgList ?? [])
      : photos.uploadImgsList.value,
  );

  function open(mode: DialogMode, task: PlanTask): void {
    const { taskName, startTime, continueTime, questionNum = 0 } = task;
    // Deleting and showing details get the same fields as editing. Only a check-in starts from the
    // time already spent, with both question counts at 0 for the student to fill in.
    form.value =
      mode === 'checkin'
        ? { taskFinishTime: number(task.timecost), allQuestion: 0, rightNum: 0 }
        : { taskName, startTime, continueTime, questionNum };
    dialogError.value = '';
    opened.value = { mode, reference: day.referTo(task) };
  }

  const close = () => void (opened.value = undefined);

  // The form is a shallow ref, so a field changed in place would not update the dialog. A new
  // object does, and the old error goes because it judged the earlier input.
  function updateDialogField({ key, value }: FieldUpdate): void {
    form.value = { ...form.value, [key]: value };
    dialogError.value = '';
  }

  /** The dialog stays open after a failed save, for another try, unless its task has changed meanwhile. */
  async function apply(reference: TaskReference, change: TaskChange, options?: SaveOptions): Promise<void> {
    // Tasks whose `cid` is "rw" are edited and deleted through `changeOnDevice`. Their check-in
    // carries `clock` and so goes through `saveTask` like that of other tasks.
    const isDone =
      reference.task.cid === 'rw' && !options?.clock
        ? day.changeOnDevice(reference, change)
        : await day.saveTask(reference, change, options);
    // During the wait the student may have closed this dialog and opened another. Comparing
    // references keeps a late result from closing that one.
    if (opened.value?.reference === reference && (isDone || !day.isCurrent(reference))) close();
  }

  async function comfirmEdit(reference: TaskReference): Promise<void> {
    const { continueTime, questionNum } = form.value;
    const edited = {
      taskName: text(form.value.taskName),
      startTime: text(form.value.startTime),
      continueTime,
      ...(isPracticeTask(reference.task) && { questionNum }),
    };
    // An empty message means valid input. The check precedes `planInstant`, so the push time is
    // derived only from a start time that passed.
    dialogError.value = validatePlanTaskForm('edit', edited, reference.task);
    if (dialogError.value) return;
    const pushTime = planInstant(date.value, edited.startTime);
    await apply(reference, { ...edited, pushTime }, { successText: '更新成功' });
  }

  async function comfrimTask(reference: TaskReference): Promise<void> {
    const { taskFinishTime, allQuestion, rightNum } = form.value;
    const result = { taskFinishTime, allQuestion, rightNum };
    dialogError.value = validatePlanTaskForm('checkin', result, reference.task);
    if (dialogError.value) return;
    // The number of questions done also replaces the planned `questionNum`: 20 planned and 15 done
    // leaves 15 in both fields.
    await apply(
      reference,
      { ...result, questionNum: allQuestion, finish: true, taskImgList: images.value },
      { clock: true, successText: '打卡成功', failureText: '打卡失败，请稍后再试' },
    );
  }

  // Nothing happens while a save or an upload runs, so a second tap cannot save twice or check in
  // without a picture still on its way. Details only close; the other modes first need the task to
  // be current.
  async function confirmPlanDialog(): Promise<void> {
    if (!opened.value || busy.value) return;
    const { mode, reference } = opened.value;
    if (mode === 'detail') close();
    else if (!day.isSelectedTaskCurrent(reference)) return;
    else if (mode === 'edit') await comfirmEdit(reference);
    else if (mode === 'checkin') await comfrimTask(reference);
    else if (mode === 'delete') await apply(reference, null);
  }

  const preview = (index: number) => previewImage({ urls: images.value, current: images.value[index] });

  // The open task belongs to the account that was signed in, so a change of account closes the
  // dialog.
  watch(currentOwner, close);
  // A busy dialog is locked, which hands the back key to the page.
  onBackPress((from) => from === 'user' && !!opened.value);

  return {
    open,
    showsCameraNotice: photos.showsCameraNotice,
    /** The props and listeners of `PlanTaskDialog`. */
    props: computed(() => ({
      mode: opened.value?.mode,
      task: opened.value?.reference.task,
      form: form.value,
      images: images.value,
      error: dialogError.value,
      busy: busy.value,
    })),
    listeners: {
      cancel: close,
      confirm: confirmPlanDialog,
      updateField: updateDialogField,
      preview,
      upload: photos.uploadImgEvent,
      removeImage: photos.remove,
    },
  };
}
