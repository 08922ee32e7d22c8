// A question that the desktop process puts to the user: as a sheet on one of its windows, or in a window of its own.

export interface Question {
  message: string;
  detail: string;
  /** The first is the default. Dismissing the question chooses the second. */
  buttons: readonly [yes: string, no: string];
}

/** What a page provides to the desktop process as `__pvQuestions`. */
export interface PageQuestions {
  /** True for the first button. */
  ask(id: number, question: Question): Promise<boolean>;
  withdraw(id: number): void;
}
