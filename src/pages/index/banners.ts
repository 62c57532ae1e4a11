// The pictures at the top of the home tab, with the app's own where the service names none.
import { settings } from '@/settings';
import { computed, shallowRef } from 'vue';
import { getLunboBanner } from './homeApi';
import type { Banner } from './homeRecords';

const ownSpace: Banner = {
  imgUrl: settings.advertisingPicture,
  name: '学习顾问',
  goType: 'kefu',
  path: '#',
  ghId: '',
  courseId: '',
};
const ownBanner: Banner = {
  imgUrl: '/static/images/banner.svg',
  name: '今天也进步一点',
  goType: '',
  path: '',
  ghId: '',
  courseId: '',
};

export function useBanners() {
  const named = shallowRef<{ lunbo: Banner[]; advertisingSpace: Banner }>();

  async function loadBanners(): Promise<void> {
    const { lunbo = [], advertisingSpace } = (await getLunboBanner().catch(() => undefined)) ?? {};
    named.value = {
      lunbo: lunbo.length ? lunbo : [ownBanner],
      advertisingSpace: advertisingSpace?.imgUrl ? advertisingSpace : ownSpace,
    };
  }

  return {
    // Absent until it is known which there are.
    lunboList: computed(() => named.value?.lunbo),
    advertisingSpace: computed(() => named.value?.advertisingSpace),
    loadBanners,
  };
}
