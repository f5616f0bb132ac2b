/*
 * Provides the price part of a template form: the controls, the rule for which of them are asked
 * for, and the component that shows them. The price comes from a fixed amount, a label or a rate
 * type, as chosen in priceFrom. The form that spreads in the controls also has to pass the rule to
 * askedWhile, because the component shows a field while its control is enabled and doesn't decide
 * this itself.
 */
import { Component, computed, inject, input } from '@angular/core';

import type { ListSource } from '../../core/requests/loaded-list';
import type { Label } from '../../labels/label.model';
import { controlEvents } from '../../shared/fields/field';
import { optional, required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { amountFormat } from '../../shared/money/amount-rules';
import type { InvoiceItemTemplate } from '../billing-setup.model';
import { InvoicesService } from '../invoices.service';

/**
 * The two values on which the choice of fields depends. With priceFrom "label" and a
 * pricetypelabelId, the form asks for both labels but not for a pricetypeId. With "rate", it asks
 * for the rate type and nothing else about the price.
 */
type Priced = Pick<InvoiceItemTemplate, 'priceFrom' | 'pricetypelabelId'>;

/** The form controls for the price of a template. Spread them into the template's form. */
export const priceControls = () => ({
  priceFrom: optional<Priced['priceFrom']>(),
  price: required<number>(amountFormat(4)),
  pricelabelId: required<number>(),
  priceratetypeId: required<number>(),
  pricetypelabelId: optional<number>(),
  pricetypeId: required<number>(),
});

/** Which of these controls the form asks for. Pass it to `askedWhile`. */
export const askedForPrice = ({ priceFrom, pricetypelabelId }: Priced) => ({
  price: priceFrom === 'fixed',
  pricelabelId: priceFrom === 'label',
  priceratetypeId: priceFrom === 'rate',
  pricetypelabelId: priceFrom !== 'rate',
  pricetypeId: priceFrom !== 'rate' && !pricetypelabelId,
});

/** The fields that define where the price of a template for invoice items or expenses comes from. */
@Component({
  selector: 'app-price-fields',
  imports: [formParts],
  host: { class: 'field-row' },
  template: `
    @let c = fields();
    <app-select-field
      label="Price From"
      hint='"Label" takes the price from a label of the record, "Financial" from its rates.'
      [control]="c.priceFrom"
      [options]="sources"
      (chosen)="sourceChosen()"
    />
    @if (c.pricelabelId.enabled) {
      <app-select-field
        label="Price Label"
        none="Fixed"
        hint="The number in this label of the record is the price."
        optionValue="tagId"
        optionText="tagName"
        [control]="c.pricelabelId"
        [options]="numberLabels()"
      />
    }
    @if (c.priceratetypeId.enabled) {
      <app-select-field
        label="Price Rate Type"
        none="None"
        hint='The price is the rate of this type that the stay has under "Set Financials". Without one, the room&apos;s rate counts.'
        optionValue="ratetypeId"
        optionText="ratetypename"
        [control]="c.priceratetypeId"
        [options]="rateTypes"
      />
    }
    @if (c.price.enabled) {
      <app-text-field class="short" type="amount" prefix="$" label="Fixed Price" [control]="c.price" />
    }
    @if (c.pricetypelabelId.enabled) {
      <app-select-field
        label="Price Type Label"
        none="Fixed"
        hint='The value of this label, like "Monthly", is the price type of the record.'
        optionValue="tagId"
        optionText="tagName"
        [control]="c.pricetypelabelId"
        [options]="listLabels()"
        (chosen)="c.pricetypeId.reset()"
      />
    }
    @if (c.pricetypeId.enabled) {
      <app-select-field
        label="Price Type"
        hint='"Nightly" is the price of one night, "Full" is the price of the whole period.'
        optionValue="pricetypeId"
        optionText="pricetypename"
        [control]="c.pricetypeId"
        [options]="priceTypes"
      />
    }
  `,
})
export class PriceFieldsComponent {
  readonly #service = inject(InvoicesService);

  /**
   * These have to be the very controls that are part of the form, not a second set from
   * priceControls(), since the component enables nothing and reads their state.
   */
  readonly controls = input.required<ReturnType<typeof priceControls>>();
  readonly numberLabels = input.required<ListSource<Label>>();
  readonly listLabels = input.required<ListSource<Label>>();

  protected readonly rateTypes = this.#service.choices('rateTypes');
  protected readonly priceTypes = this.#service.choices('priceTypes');
  /**
   * The values must match those that askedForPrice compares and templateValues returns.
   * "Financial" is the text for "rate".
   */
  protected readonly sources = [
    { value: 'label', text: 'Label' },
    { value: 'fixed', text: 'Fixed' },
    { value: 'rate', text: 'Financial' },
  ];

  /**
   * The root is the whole form, so changes of controls outside this group count too. It is read
   * inside computed because a required input has no value yet while the component is being
   * constructed.
   */
  readonly #events = controlEvents(computed(() => this.controls().priceFrom.root));
  /**
   * The control objects stay the same when one is enabled or disabled. Reading #events and
   * spreading them into a new object gives the template a changed value, so it checks `enabled`
   * again.
   */
  protected readonly fields = computed(() => (this.#events(), { ...this.controls() }));

  /**
   * Runs on the user's choice and empties everything that depends on the source, but not priceFrom
   * itself. A price of 50 left over after a change to "rate" would, if stored, make templateValues
   * open the template as "fixed", since it looks at the price first.
   */
  protected sourceChosen(): void {
    for (const name of ['price', 'pricelabelId', 'priceratetypeId', 'pricetypelabelId', 'pricetypeId'] as const)
      this.controls()[name].reset();
  }
}
