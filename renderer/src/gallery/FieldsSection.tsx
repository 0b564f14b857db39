/*
 * Puts the form controls side by side in fixed states such as filled, invalid, disabled and out of
 * range. Three values live in the component's state: one grouping, one region and the range
 * slider's pair. The other controls get constants or default values, so nothing typed or dragged
 * there reaches this component. Nothing is saved, and leaving the section discards the state.
 */
import { useState } from 'react';
import { Input } from '../components/Input.tsx';
import { Label } from '../components/Label.tsx';
import { Progress } from '../components/Progress.tsx';
import { Select } from '../components/Select.tsx';
import { Slider } from '../components/Slider.tsx';
import { Switch } from '../components/Switch.tsx';
import { Textarea } from '../components/Textarea.tsx';
import { LONG_NAME } from './sampleData.ts';
import { Specimen, Specimens } from './Specimen.tsx';

/**
 * The label doubles as the value, so 'Service' in the state and "Region" on the disabled select
 * must match an entry here exactly. LONG_NAME puts one overlong entry among the short ones.
 */
const groupings = ['Service', 'Region', 'Charge type', 'Project', LONG_NAME].map(label => ({ value: label, label }));
/**
 * Values count from 0 while labels count from 1: index 4 becomes value '4' with the label 'Region
 * 5', and the last entry is '39' with 'Region 40'.
 */
const many = Array.from({ length: 40 }, (_, index) => ({ value: String(index), label: `Region ${index + 1}` }));

export function FieldsSection() {
  const [grouping, setGrouping] = useState('Service');
  // Starts undefined, so the select with 40 options opens with nothing chosen. The type argument
  // is needed because there is no initial value from which to infer string.
  const [region, setRegion] = useState<string>();
  // One number for each end of the range. The array is replaced as a whole by what the slider
  // reports.
  const [range, setRange] = useState([20, 70]);
  // The second select has neither a value nor a working handler, so a choice made there is not
  // stored here.
  return (
    <Specimens>
      <Specimen name="Input" className="grid grid-cols-2">
        <div className="space-y-1.5">
          <Label htmlFor="account-name">Account name</Label>
          <Input id="account-name" placeholder="Shop EU" />
        </div>
        <div className="space-y-1.5">
          <Label htmlFor="account-long">Filled</Label>
          <Input id="account-long" defaultValue={LONG_NAME} />
        </div>
        <Input aria-label="Invalid" aria-invalid defaultValue="not a number" />
        <Input aria-label="Disabled" disabled defaultValue="518420937716" />
      </Specimen>
      <Specimen name="Textarea">
        <Textarea aria-label="Description" placeholder="What is this account for?" />
      </Specimen>
      <Specimen name="Select: chosen, nothing chosen, disabled, 40 options" className="grid grid-cols-2">
        <Select value={grouping} onChange={setGrouping} options={groupings} ariaLabel="Group by" />
        <Select onChange={() => {}} options={groupings} ariaLabel="Group by" />
        <Select value="Region" onChange={() => {}} options={groupings} ariaLabel="Group by" disabled />
        <Select value={region} onChange={setRegion} options={many} ariaLabel="Region" />
      </Specimen>
      <Specimen name="Switch">
        <Switch aria-label="Off" />
        <Switch aria-label="On" checked />
        <Switch aria-label="Off, disabled" disabled />
        <Switch aria-label="On, disabled" disabled checked />
      </Specimen>
      <Specimen name="Slider: range, one, disabled" className="grid gap-4">
        <Slider value={range} onValueChange={setRange} aria-label="Share" />
        <Slider defaultValue={40} aria-label="Threshold" />
        <Slider defaultValue={[60]} disabled aria-label="Threshold" />
      </Specimen>
      <Specimen name="Progress: none, 42 %, 150 %" className="grid gap-4">
        <Progress aria-label="Not started" />
        <Progress aria-label="Running" value={42} />
        <Progress aria-label="Over" value={150} />
      </Specimen>
    </Specimens>
  );
}
