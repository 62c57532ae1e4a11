// Builds the options of wheels for a text that consists of numbers, such as "2026-03-09" or "08:05".
import { formatNumber } from '@/utils/dateUtils';
import type { PickerOption } from '../sheets/pickerOption';

interface NumberWheel {
  unit: string;
  /** The first and the last number, given the numbers of the wheels before this one. */
  range: (before: number[]) => [number, number];
}

/** Both limits are included. The numbers have leading zeros, so the texts can be compared as texts. */
interface Limits {
  min: string;
  max: string;
}

export const clamp = (text: string, { min, max }: Limits): string =>
  text < min ? min : text > max ? max : text;

export function numberWheels(wheels: NumberWheel[], separator: string, { min, max }: Limits): PickerOption[] {
  function isAllowed(numbers: number[]): boolean {
    const start = numbers.map(formatNumber).join(separator);
    return start >= min.slice(0, start.length) && start <= max.slice(0, start.length);
  }

  function optionsAfter(before: number[]): PickerOption[] {
    const wheel = wheels[before.length];
    if (!wheel) return [];
    const [first, last] = wheel.range(before);
    return Array.from({ length: last - first + 1 }, (_, index) => first + index)
      .filter((number) => isAllowed([...before, number]))
      .map((number) => ({
        value: formatNumber(number),
        text: formatNumber(number) + wheel.unit,
        children: optionsAfter([...before, number]),
      }));
  }

  return optionsAfter([]);
}
