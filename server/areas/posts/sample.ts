/*
 * Fills the store with sample posts and their pictures, surveys, comments and reader entries. For
 * each sample it inserts the post first, then its comments, then an entry for each active user of
 * customer 1, because the later steps need ids from the earlier ones. The users and surveys that
 * the samples name must already be in the store. Start times are counted back from the given day,
 * so the posts have the same age whenever the data is created.
 */
import { join } from 'node:path';

import { MediaType } from '../../../src/app/posts/post.model.ts';
import { users } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import type { SampleStart } from '../../platform/area.ts';
import { surveys } from '../surveys/surveys.service.ts';
import { postComments, postReaders, posts } from './posts.service.ts';

interface SamplePost {
  by: string;
  /** The number of days before today. */
  day: number;
  title: string;
  body: string;
  /**
   * This also gives the post systemOrder 1 instead of 999.
   */
  sticky?: boolean;
  pictures?: string[];
  /** The name of a survey and the text about it in the post. Each user can answer it once. */
  survey?: [name: string, description: string];
  /**
   * Left out for an active post, because the loop below fills in 1.
   */
  active?: 0;
  comments?: [by: string, message: string][];
}

const samples: SamplePost[] = [
  {
    by: 'manager',
    day: 40,
    title: 'House rules for the roof terrace',
    body: '<p>The terrace closes at <b>10 pm</b> from Sunday to Thursday and at 11 pm on weekends. Please remind guests kindly.</p>',
    sticky: true,
    pictures: ['terrace-by-day.png', 'terrace-at-night.png'],
  },
  {
    by: 'admin',
    day: 12,
    title: 'New coffee machines in all lobbies',
    body: '<p>They grind fresh beans. The night shift fills them up, the morning shift cleans the steam wand.</p>',
    comments: [['hana', '<p>Finally!</p>']],
  },
  {
    by: 'manager',
    day: 3,
    title: 'Two groups arrive this week',
    body: '<p>Seven guests in all. Their rooms are next to each other; breakfast is included.</p>',
    comments: [
      ['hana', '<p>Do they need extra towels for the pool?</p>'],
      ['manager', '<p>Yes, two each.</p>'],
    ],
  },
  {
    by: 'admin',
    day: 1,
    title: 'Fire drill on the first Monday of the month',
    body: '<p>It starts at 10 am and takes a quarter of an hour. Elevators stop meanwhile.</p>',
    comments: [['milo', '<p>I switch the alarm panel to test at 9:45.</p>']],
  },
  {
    by: 'admin',
    day: 9,
    title: 'Staff dinner in spring',
    body: '<p>We close the bistro for one evening and let somebody else cook for a change.</p>',
    survey: ['Staff Dinner', 'Tell us by the end of the month.'],
  },
  {
    by: 'manager',
    day: 15,
    title: 'How is the new shift plan working?',
    body: '<p>It has been in use for a month. Three questions, two minutes.</p>',
    survey: ['Shift Plan Feedback', 'Your answers go into the next plan.'],
  },
  {
    by: 'admin',
    day: 60,
    title: 'The garage is being painted',
    body: '<p>Level 2 is closed until Friday. Please send guests to the street lot.</p>',
    active: 0,
  },
];

export function addSamplePosts({ store, files }: Server, { today }: SampleStart): void {
  // A misspelled name finds nobody, and reading the id of the result then throws.
  const user = (name: string) => users(store).by('username', `${name}@demo.test`)[0]!;
  const readers = users(store)
    .by('customerId', 1)
    .filter(({ active }) => active);

  for (const { by, day, title, body, sticky, active = 1, pictures = [], survey, comments = [] } of samples) {
    // For day 3 this goes back 72 hours and forward 7, so the post starts 65 hours before today.
    const startShowing = new Date(today.getTime() - day * 86_400_000 + 7 * 3_600_000).toISOString();
    const post = posts(store).insert({
      customerId: 1,
      postTypeId: survey ? 2 : 1,
      title,
      body,
      languageCode: 'en',
      startShowing,
      stopShowing: null,
      active,
      sticky: sticky ? 1 : 0,
      systemOrder: sticky ? 1 : 999,
      allowComments: 1,
      createdBy: user(by).id,
      reportId: null,
      customerIds: [1],
      media: pictures.map((name) => ({
        mediaTypeId: MediaType.image,
        mediaURL: `/files/${files.addSample(join(import.meta.dirname, 'files', name), name, 1).fileName}`,
      })),
      surveys: survey && [
        {
          questionsurveyId: surveys(store).by('surveyName', survey[0])[0]!.id,
          description: survey[1],
          restrictSubmission: 1,
        },
      ],
    });
    // The comments of a post share its start time as createdAt, so only their order of insertion
    // tells which is the latest.
    const said = comments.map(([author, message]) =>
      postComments(store).insert({
        postId: post.id,
        parentId: null,
        userId: user(author).id,
        message,
        attachment: null,
        attachmentType: null,
        languageCode: 'en',
        createdAt: startShowing,
      }),
    );
    for (const reader of readers) {
      // A post of day 12 is old: all readers have dismissed it and have read up to its last
      // comment, or up to 0 if it has none. A post of day 3 is not: it is dismissed just for users
      // whose username begins with the name of its author, and readUpTo is 0 for everybody.
      const old = day > 7;
      postReaders(store).insert({
        postId: post.id,
        userId: reader.id,
        clearnotification: old || reader.username.startsWith(by) ? 1 : 0,
        readUpTo: old ? (said.at(-1)?.id ?? 0) : 0,
      });
    }
  }
}
