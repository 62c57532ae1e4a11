// Asks, each time the app comes to the front, whether a newer build is out, and opens the update page for it.
import { record, text } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { systemInfo } from '@/platform/device';
import * as http from '@/platform/http';
import { appInfo, buildNumber } from '@/platform/runtime';
import { findPage, push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';

const updatePage = '/pages/appUpdate/appUpdate';

export async function checkForUpdate(): Promise<void> {
  const build = appInfo().versionCode;
  const update = await askForUpdate(build);
  if (!isNewer(update, build)) return;
  console.info('跳转');
  // This is checked after the request, because an earlier check may have opened the page meanwhile.
  if (!findPage(updatePage)) await push(pageUrl(updatePage, { obj: update }));
}

/** The check runs in the background, so a failed request counts as no update. */
async function askForUpdate(build: string): Promise<Record<string, unknown>> {
  const { reply } = http.request({
    url: `${systemUrl}/api/system/appVersion/getUpdateAppInfo`,
    data: { versionType: systemInfo().platform, editionNumber: build },
  });
  try {
    const { data } = await reply;
    console.info('是否可以更新', data);
    return record(record(data).data);
  } catch {
    return {};
  }
}

const isNewer = (update: Record<string, unknown>, build: string): boolean =>
  buildNumber(text(update.edition_number)) > buildNumber(build) && text(update.edition_issue) === '1';
