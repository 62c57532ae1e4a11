// China's provinces, cities and districts as options for three wheels. The list is large, so it loads on first use.
import type { PickerOption } from '@/components/sheets/pickerOption';

export async function loadRegions(): Promise<PickerOption[]> {
  const { areaList } = await import('@vant/area-data');
  const levels = [areaList.province_list, areaList.city_list, areaList.county_list].map((level) =>
    Object.entries(level),
  );

  // A code has two digits for each level, and begins with those of the region that contains it.
  const within = (depth: number, prefix: string): PickerOption[] =>
    (levels[depth] ?? [])
      .filter(([code]) => code.startsWith(prefix))
      .map(([code, name]) => ({
        value: name,
        text: name,
        children: within(depth + 1, code.slice(0, 2 * depth + 2)),
      }));

  return within(0, '');
}
