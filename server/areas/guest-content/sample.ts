/*
 * Fills the store with sample guest content for one customer: information sections with their
 * items, dining rooms, review sites and custom pages. The records go straight into the collections
 * and not through the endpoints, so the code has to supply what the handlers would add, such as
 * owner and position. A section is inserted before its items because they need its id.
 */
import type { Server } from '../../platform/server.ts';
import { samplePicture } from '../core/sample/pictures.service.ts';
import { customPages } from './custom-pages.ts';
import { blankItem, infoItems, infoSections } from './information.ts';
import { diningRooms, reviewSites } from './lookups.ts';

const customerId = 1;

/**
 * The last two parts are optional but ordered, so an item with a url needs an address too.
 */
type Item = [name: string, description: string, address?: string, url?: string];

const information: [category: string, title: string, picture: string, items: Item[]][] = [
  [
    'AMENITIES',
    'In the house',
    'room',
    [
      ['Visitors’ suite', 'A room for your own guests in the Lighthouse. It can be booked by the night.'],
      ['Laundry room', 'Four washers and four dryers in the basement; pay by card.'],
      ['Roof terrace', 'Open from April to October. The grill can be <b>booked for up to twelve people</b>.'],
    ],
  ],
  [
    'ATTRACTION',
    'Within a walk',
    'harbour',
    [
      [
        'Harbour ferry',
        'Leaves every twenty minutes, with the best view of the skyline.',
        'Pier 4, Water Street',
        'https://ferry.example',
      ],
      ['Maritime Museum', 'Five historic ships. Free on Friday evenings.', '18 Dock Street', 'https://museum.example'],
    ],
  ],
  [
    'FOOD',
    'Our favourites',
    'dining',
    [
      ['The Oyster Shed', 'Seafood on the pier. The front desk can get you a table.', '2 Foundry Lane'],
      ['Corner Bakery', 'Bread and coffee from 6:30.', '40 Harbour Street'],
    ],
  ],
];

export function addSampleContent(server: Server): void {
  const { store } = server;
  // The index in the table becomes the section's position: AMENITIES gets 0, ATTRACTION 1 and FOOD
  // 2.
  for (const [position, [category, title, picture, items]] of information.entries()) {
    const titleimage = samplePicture(server, picture);
    const { id } = infoSections(store).insert({ customerId, category, title, titleimage, position });
    // The defaults turn a missing address or url into null. Without them, the undefined values
    // would replace the nulls of `blankItem`. The position is the size of the collection before
    // the insert, so it runs on across sections: in an empty store the first section gets 0 to 2,
    // and the ferry 3. The first item of a section shares the section's picture. Booking is
    // switched on by the words in the description: "Visitors’ suite" contains "booked" and gets 1,
    // "Laundry room" gets 0.
    for (const [place, [itemName, description, address = null, url = null]] of items.entries()) {
      infoItems(store).insert({
        ...blankItem,
        customerId,
        customerInfoCategoryId: id,
        position: infoItems(store).size,
        itemName,
        description,
        address,
        url,
        itemimage: place ? null : titleimage,
        bookingAvailable: Number(/booked|table/.test(description)),
      });
    }
  }

  for (const [diningRoomName, diningRoomDescription, picture] of [
    ['The Galley', 'Breakfast and lunch on the ground floor', 'dining'],
    ['Lantern Bar', 'Drinks and small plates on the roof, from 17:00', 'harbour'],
  ] as const)
    diningRooms(store).insert({
      customerId,
      diningRoomName,
      diningRoomDescription,
      bannerImage: samplePicture(server, picture),
    });

  // `replace` with a string changes the first space only, which is enough for names of two words:
  // "Stay Reviews" becomes "stay-reviews". The order starts at 1.
  for (const [index, name] of ['Stay Reviews', 'City Guide', 'Apartment Ratings'].entries()) {
    reviewSites(store).insert({
      customerId,
      externalReviewSiteName: name,
      externalReviewSiteURL: `https://${name.toLowerCase().replace(' ', '-')}.example/harbour-residences`,
      externalReviewSiteOrder: index + 1,
    });
  }

  for (const [customPageTitle, customPageHtml] of [
    [
      'House rules',
      '<h2>Living here</h2><ul><li>Quiet hours are from 22:00 to 7:00.</li><li>Nobody smokes indoors.</li></ul>',
    ],
    [
      'Getting here',
      '<p>The harbour ferry stops two minutes from our door. From the airport, a taxi takes half an hour.</p>',
    ],
  ])
    customPages(store).insert({ customerId, customPageTitle, customPageHtml });
}
