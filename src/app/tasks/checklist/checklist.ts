import { signal } from '@angular/core';

import { environment } from '../../../environments/environment';
import type { UploadReply } from '../../core/requests/upload.service';
import { valueFieldOf } from '../../labels/label.model';
import { holdsValue } from '../../labels/label-values';
import { type Answer, answerForm, parentAnswer } from '../../posts/surveys/answer-form';
import { checkCondition } from '../../posts/surveys/check-condition';
import { QuestionType as type, type ScaleLevel, ungrouped } from '../../posts/surveys/survey.model';
import { dayText, pickedDay } from '../../shared/dates/days';
import { isWaiting } from '../../shared/files/waiting-files';
import { type ChecklistResponse, noDate, type QuestionData, type QuestionRow } from './checklist.model';

type AnswerRecord = Omit<ChecklistResponse, 'userId' | 'maintenanceId'>;

/** Converts "DD-MM-YYYY" to "YYYY-MM-DD" and back. */
const turned = (day: string) => day.split('-').reverse().join('-');

/** A question with its answer and its sub-questions, which can be nested. Hidden questions keep their answers. */
export class ChecklistQuestion {
  readonly row: QuestionRow;
  readonly scale: ScaleLevel[];
  readonly answer = answerForm();
  readonly subQuestions: ChecklistQuestion[];
  /** The sub-questions that are shown, because the answer meets their conditions. */
  readonly shown = signal<ChecklistQuestion[]>([]);
  /**
   * The ids of the parent questions and of this one. It identifies the question, because the same question can have several
   * parents.
   */
  readonly place: string;
  readonly #above: number[];

  constructor(row: QuestionRow, levels: readonly ScaleLevel[], given: number[], above: number[] = []) {
    const { responseText, responseMedia, additionalText, additionalFile, tag } = row;
    const isDate = row.refQuestionTypeId === type.date;
    const place = [...above, row.customerquestionId];
    this.row = row;
    this.place = place.join('/');
    this.#above = above;
    this.scale = levels
      .map((level) => ({ ...level, response: Number(level.response) }))
      .sort((a, b) => a.response - b.response);
    this.subQuestions = (row.subQuestions ?? []).map(
      (sub) => new ChecklistQuestion(sub, sub.responses ?? [], responsesOf(sub), place),
    );
    this.answer.patchValue({
      response: given[0] ?? 0,
      ticked: given,
      responseText: isDate ? null : (responseText ?? null),
      day: isDate ? pickedDay(turned(`${responseText}`)) : null,
      responseMedia: responseMedia ?? null,
      additionalText: additionalText ?? null,
      additionalFile: additionalFile ?? null,
      label: tag
        ? {
            tagId: tag.tagId,
            [valueFieldOf(Number(tag.tagValueTypeId))]: tag[valueFieldOf(Number(tag.tagValueTypeId))],
          }
        : null,
    });
    this.checkSubQuestions();
  }

  checkSubQuestions(): void {
    const answer = parentAnswer(this.row.refQuestionTypeId, this.scale, this.answer.getRawValue());
    this.shown.set(this.subQuestions.filter(({ row }) => checkCondition(row.condition, answer)));
  }

  /** This question and all its sub-questions. */
  all(): ChecklistQuestion[] {
    return [this, ...this.subQuestions.flatMap((sub) => sub.all())];
  }

  /** This question and those sub-questions that are shown with the present answers. */
  asked(): ChecklistQuestion[] {
    this.checkSubQuestions();
    return [this, ...this.shown().flatMap((sub) => sub.asked())];
  }

  lacksAnswer(): boolean {
    const { required, refQuestionTypeId, tag } = this.row;
    const answer = this.answer.getRawValue();
    if (refQuestionTypeId === type.label)
      return Boolean(required && tag && !holdsValue(tag, answer.label ?? undefined));
    const given = parentAnswer(refQuestionTypeId, this.scale, answer) ?? '';
    return Boolean(required) && (Array.isArray(given) ? !given.length : typeof given === 'string' && !given.trim());
  }

  /** Uploads files that are only stored on this device, and replaces them by their names on the server. */
  async uploadFiles(upload: (value: string) => Promise<UploadReply>): Promise<void> {
    const { responseMedia, additionalFile, label } = this.answer.controls;
    for (const control of [responseMedia, additionalFile]) {
      if (isWaiting(control.value)) control.setValue((await upload(control.value)).fileName);
    }
    const file = label.value?.valuestring;
    if (!isWaiting(file)) return;
    const { fileName } = await upload(file);
    label.setValue({ ...label.value!, valuestring: environment.fileStorageUrl + fileName });
  }

  /** The records that are sent for the answer. Each one contains the additional text and file. */
  records(): AnswerRecord[] {
    const answer = this.answer.getRawValue();
    const { additionalText, additionalFile } = answer;
    const own = this.#ownRecords(answer);
    const isChoice = [type.multipleChoice, type.singleChoice].some((kind) => kind === this.row.refQuestionTypeId);
    const alone = (additionalText || additionalFile) && (isChoice || !own.length) ? [{}] : [];
    const above = this.#above.length > 0 && { above: this.#above };
    const common = { customerquestionId: this.row.customerquestionId, ...above, additionalText, additionalFile };
    return [...own, ...alone].map((record) => ({ ...common, ...record }));
  }

  #ownRecords({ response, ticked, responseText, day, responseMedia, label }: Answer): Partial<AnswerRecord>[] {
    switch (this.row.refQuestionTypeId) {
      case type.scale:
      case type.singleChoice:
        return response ? [{ response }] : [];
      case type.multipleChoice:
        return this.scale.filter((level) => ticked.includes(level.response)).map(({ response }) => ({ response }));
      case type.file:
        return responseMedia ? [{ responseMedia }] : [];
      case type.date:
        return [{ responseText: day ? turned(dayText(day)) : noDate }];
      case type.label:
        return this.row.tag ? [{ tag: { ...this.row.tag, ...label } }] : [];
      default:
        return (responseText ?? '') === '' ? [] : [{ responseText }];
    }
  }
}

const responsesOf = ({ response }: QuestionRow): number[] => [response ?? []].flat().map(Number).filter(Boolean);

/**
 * Builds the checklist from the server's rows, several of which can belong to one question. The groups have the order in which
 * they first appear.
 */
export function checklistOf({ questions: rows = [], scales = [] }: QuestionData) {
  const questions = [...Map.groupBy(rows, (row) => row.customerquestionId).values()].map((same) => {
    const levels = scales.filter(({ responseScaleId }) => responseScaleId === same[0]!.responseScaleId);
    return new ChecklistQuestion(same[0]!, levels, same.flatMap(responsesOf));
  });
  const grouped = [...Map.groupBy(questions, ({ row }) => row.surveyQuestionGroupId || null)].map(([groupId, own]) => ({
    groupId,
    groupName: own[0]!.row.groupName || ungrouped,
    questions: own,
  }));
  return { questions, grouped };
}
