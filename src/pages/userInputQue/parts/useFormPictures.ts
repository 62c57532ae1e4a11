// The pictures that a student adds to a question: chosen, cropped, uploaded, and then given to that very form.
import { currentOwner } from '@/api/user';
import { tellFailure } from '@/components/actions/checkLogin';
import { cropImage } from '@/components/cropper/cropImage';
import { chooseImages } from '@/platform/capture/chooseImages';
import { toast } from '@/platform/dialogs';
import { removeFile } from '@/platform/files';
import { uploadExamImage } from '@/questions/bank/uploadExamImage';
import { Refusal } from '@/api/refusal';
import { shallowReactive } from 'vue';
import type { QuestionForm } from './questionForm';

export type PictureKind = 'queImg' | 'ansImg';

interface Upload {
  form: QuestionForm;
  kind: PictureKind;
  /** Whether the picture has arrived. */
  outcome: Promise<boolean>;
}

const mostAnalysisPictures = 5;

async function croppedPicture(): Promise<string | undefined> {
  const [photo] = await chooseImages(1).catch((failure: unknown) => {
    tellFailure(failure, '无法打开相机或相册');
    return [];
  });
  if (!photo) return undefined;
  const cropped = await cropImage(photo);
  // The uncropped photo is a file of its own and is no longer needed once the crop exists.
  await removeFile(photo);
  return cropped;
}

async function uploadImage(path: string, form: QuestionForm, kind: PictureKind): Promise<boolean> {
  try {
    const address = await uploadExamImage(path, currentOwner());
    // The address goes into the form object that was passed in, not to a card number, so deleting
    // another card meanwhile cannot misdirect it.
    if (kind === 'queImg') form.annex.questionImg = address;
    else form.annex.analysisImg.push(address);
    return true;
  } catch (failure) {
    // A refusal arrives wrapped as the cause of another error; it is unwrapped so that tellFailure
    // gets the refusal itself.
    const isRefused = failure instanceof Error && failure.cause instanceof Refusal;
    tellFailure(isRefused ? failure.cause : failure, '图片上传失败，请重试');
    return false;
  } finally {
    await removeFile(path);
  }
}

export function useFormPictures() {
  // Shallow, because onTheirWay and arrived compare forms by identity: a deep reactive set would
  // hand out proxies that need not equal the form passed in.
  const uploads = shallowReactive(new Set<Upload>());

  const onTheirWay = (form: QuestionForm, kind: PictureKind): number =>
    [...uploads].filter((upload) => upload.form === form && upload.kind === kind).length;

  async function add(form: QuestionForm, kind: PictureKind): Promise<void> {
    // Pictures under way count too: with 3 stored and 2 uploading, a sixth is refused before the
    // album opens.
    if (kind === 'ansImg' && form.annex.analysisImg.length + onTheirWay(form, kind) >= mostAnalysisPictures)
      return toast('最多上传5张图片');
    const path = await croppedPicture();
    if (!path) return;
    const upload = { form, kind, outcome: uploadImage(path, form, kind) };
    uploads.add(upload);
    await upload.outcome;
    uploads.delete(upload);
  }

  /** Waits for the uploads of these forms. False when one has failed; the student has been told then. */
  async function arrived(forms: QuestionForm[]): Promise<boolean> {
    // Covers the uploads running at this moment. Without one, every() on the empty list gives
    // true, so saving can go on.
    const awaited = [...uploads].filter(({ form }) => forms.includes(form));
    return (await Promise.all(awaited.map(({ outcome }) => outcome))).every(Boolean);
  }

  return { add, onTheirWay, arrived };
}

export type FormPictures = ReturnType<typeof useFormPictures>;
