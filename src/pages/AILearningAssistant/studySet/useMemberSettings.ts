// The member record on the settings page, and the writes that change it.
import { useLoaded } from '@/api/loaded';
import { CannotOpen, refusalText } from '@/api/refusal';
import { isOwner } from '@/api/user';
import { useAction } from '@/components/actions/useAction';
import type { AISupervisorUser } from '@/features/supervisor/member';
import { keepMember, refreshMember } from '@/features/supervisor/memberRecord';
import { toast } from '@/platform/dialogs';
import { saveMode, saveSettings, type Settings } from './studySetApi';

const failed = '更新失败，请稍后再试';

/** The cached record is not used, because another phone may have changed the settings since. */
async function fetchSettings(): Promise<AISupervisorUser> {
  const member = await refreshMember();
  // Without a member record there is nothing to set, so the page is refused as a whole.
  if (!member) throw new CannotOpen('你还不是AI督学会员');
  return member;
}

/**
 * Both writes take the record they start from, which supplies the id and the owner, and both end
 * in `show`, so the page changes without another request. Each has `load` as its recheck, which
 * reads the record from the service again.
 */
export function useMemberSettings() {
  const { value: member, shown, failure, load, change } = useLoaded(fetchSettings, '设置加载失败，请重试');

  function show(saved: AISupervisorUser): void {
    // The account can change while a save is running. The reply then belongs to the earlier one
    // and must not enter the present one's record.
    if (!isOwner(saved.userOpenid)) return;
    keepMember(saved);
    change(() => saved);
  }

  const { run: update, busy: isUpdating } = useAction(
    async (before: AISupervisorUser, changed: Settings) => {
      // The reply is the whole record, so settings that another phone has changed appear here too.
      show(await saveSettings(before, changed));
      void toast('更新成功', { icon: 'success' });
      return true;
    },
    { failed: refusalText(failed), loading: '更新中...', recheck: load },
  );

  const { run: updateUserMode, busy: isSavingMode } = useAction(
    async (before: AISupervisorUser, mode: number) => {
      // The service answers just `true` here, so the record shown is `before` with the new mode in
      // each course.
      show(await saveMode(before, mode));
      return true;
    },
    { failed, loading: 'Loading...', recheck: load },
  );

  return { member, shown, failure, load, update, isUpdating, updateUserMode, isSavingMode };
}
