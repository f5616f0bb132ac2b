/*
 * Checks the rules of posts with plain function calls and one SurveyAnswers object, without
 * rendering a component. Tables of cases give the input and the expected result for video ids, the
 * audience of a post and survey answers. Partial objects are cast to the model types, so they
 * contain only the fields that a case needs.
 */
import { SurveyAnswers } from './answering/survey-answers';
import { audienceOf } from './form/audience';
import { type PostComment, type PostItem, type PostQuestion, videoId } from './post.model';
import { isAskedInPosts, QuestionType as type } from './surveys/survey.model';
import { hasPicture, withComment } from './thread';

test.each([
  ['https://www.youtube.com/watch?v=a-B_9&t=30s', 'a-B_9'],
  ['watch?v=../../account', undefined],
  ['https://example.test/film', undefined],
])('reads the id of the video from "%s" as %s', (link, id) => expect(videoId(link)).toBe(id));

test.each([
  [[], [], [21, 31, 32, 11]],
  [[32], [32, 21, 11], [32, 21, 11]],
])('with the users %j chosen, the request contains the users %j and the audience %j', (chosen, userIds, audience) => {
  // The customer is the user id without its last digit: 11 belongs to customer 1, 21 to 2, and
  // both 31 and 32 to 3. The expected audience follows the order of the customers, 2, 3, 1.
  // Choosing 32 leaves out 31, but customers 2 and 1 still bring in their users.
  const offered = [11, 21, 31, 32].map((userId) => ({ userId, customerId: Math.floor(userId / 10), customerName: '' }));
  const sent = audienceOf([2, 3, 1], chosen, offered);
  expect([sent.userIds, sent.customerwithuser].map((list) => list.map(({ userId }) => userId))).toEqual([
    userIds,
    audience,
  ]);
});

test('adds each comment once, with at most three levels, and recognizes pictures', () => {
  // The parent is always the id before, so 1 to 4 form a single chain. The repeated 2 must not
  // appear twice, and 4 would be a fourth level, so it is left out.
  const said = (id: number) => ({ communicationId: id, parentCommunicationId: id - 1 }) as PostComment;
  const { comments } = [1, 2, 2, 3, 4].map(said).reduce(withComment, {} as PostItem);
  expect(comments).toEqual([{ ...said(1), replies: [{ ...said(2), replies: [said(3)] }] }]);
  expect(['a.png', 'a.PNG', 'a.Png'].map((attachment) => hasPicture({ attachment } as PostComment))).toEqual([
    true,
    true,
    false,
  ]);
});

test.each<[number, object | undefined, boolean, object[]]>([
  [type.scale, undefined, true, [{}]],
  [type.scale, { response: 2 }, false, [{ slider: 2, response: 10 }]],
  [type.scale, { response: 0 }, true, [{ slider: 0, response: null }]],
  [type.multipleChoice, undefined, true, [{}]],
  [type.multipleChoice, { ticked: [] }, true, []],
  [
    type.multipleChoice,
    { ticked: [10, 20], additionalText: 'a' },
    false,
    [{ response: 20, additionalText: 'a' }, { response: 10 }],
  ],
  [type.shortText, { responseText: ' ' }, true, [{ responseText: ' ' }]],
  [type.file, undefined, false, [{}]],
  [type.file, { responseMedia: 'a', additionalFile: 'b' }, false, [{ responseMedia: 'a', additionalFile: 'b' }]],
])(
  'a required question of the type %i with the answer %j still blocks the survey: %s',
  (refQuestionTypeId, given, isOpen, rows) => {
    // The order 20, 10 is deliberately not sorted. Position 2 on the scale therefore gives 10, and
    // ticking [10, 20] still gives the rows in the order of the levels, with the additional text
    // only on the first.
    const responses = [{ response: 20 }, { response: 10 }];
    const question = { customerquestionId: 5, refQuestionTypeId, required: 1, responses } as PostQuestion;
    const answers = new SurveyAnswers();
    if (given) {
      // In Angular, patchValue leaves controls pristine, so the answer is marked as dirty
      // separately, as if a user had entered it.
      answers.of(question).patchValue(given);
      answers.of(question).markAllAsDirty();
    }
    expect(answers.isOpen(question)).toBe(isOpen);
    expect(answers.rows([question], 7)).toEqual(rows.map((row) => ({ ...row, customerquestionId: 5, userId: 7 })));
  },
);

test('posts exclude questions whose type they have no field for', () => {
  const asked = Object.values(type).filter((refQuestionTypeId) => isAskedInPosts({ refQuestionTypeId }));
  expect(asked).toEqual([type.scale, type.multipleChoice, type.longText, type.shortText, type.file, 6, type.date]);
});
