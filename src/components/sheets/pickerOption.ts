/** A row of a `PickerSheet`; one with children leads a level down. */
export interface PickerOption {
  text: string;
  value: string;
  children?: PickerOption[];
}
