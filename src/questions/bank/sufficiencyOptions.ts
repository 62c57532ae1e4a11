/** The five options that all data-sufficiency questions (条件充分性判断) share. */
export const sufficiencyOptions = {
  selectA: '条件（1）充分，但条件（2）不充分。',
  selectB: '条件（2）充分，但条件（1）不充分。',
  selectC: '条件（1）和（2）单独都不充分，但条件（1）和条件（2）联合起来充分。',
  selectD: '条件（1）充分，条件（2）也充分。',
  selectE: '条件（1）和（2）单独都不充分，条件（1）和条件（2）联合起来也不充分。',
};
