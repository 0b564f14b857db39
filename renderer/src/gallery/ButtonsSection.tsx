/*
 * Lays out buttons, badges, row menus, a dropdown menu and tooltips side by side, so that their
 * looks can be compared. The lists of variants and sizes are mapped to elements, and the remaining
 * specimens are written out because each shows a particular combination. No state is held here and
 * no data is loaded: the menu actions share one empty handler, and most other controls have none
 * at all.
 */
import { Download, Ellipsis, Pencil, Plus, Trash2 } from 'lucide-react';
import { Badge, type BadgeVariant } from '../components/Badge.tsx';
import { Button, type ButtonSize, type ButtonVariant } from '../components/Button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '../components/DropdownMenu.tsx';
import { RowActionsMenu } from '../components/RowActionsMenu.tsx';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '../components/Tooltip.tsx';
import { LONG_NAME } from './sampleData.ts';
import { Specimen, Specimens } from './Specimen.tsx';

/**
 * Each name serves as React key, variant and visible text, so it must occur only once. The type
 * rejects an unknown name but doesn't ask for a missing one: a new variant has to be added by hand
 * to appear in the gallery.
 */
const variants: ButtonVariant[] = [
  'default',
  'emphasis',
  'outline',
  'secondary',
  'ghost',
  'warning',
  'destructive',
  'link',
];
/**
 * Each size becomes a specimen with every variant in it, so 3 sizes and 8 variants give 24
 * buttons. The 'icon' size is left to the specimen below, since a variant's name wouldn't suit a
 * button made for an icon.
 */
const sizes: ButtonSize[] = ['lg', 'default', 'sm'];
const badges: BadgeVariant[] = ['default', 'secondary', 'outline', 'success', 'warning', 'info', 'destructive'];
/**
 * Fills the onSelect of the row actions, so that choosing one in the gallery changes nothing.
 */
const nothing = () => {};

export function ButtonsSection() {
  // Buttons that hold only an icon carry an aria-label, because the icon itself is hidden from
  // screen readers and would leave them nameless. The four row menus go from three actions, one of
  // them disabled, down to a single hidden one, which is the case of an empty menu. The radio
  // group gets a fixed value and no change handler, so nothing here moves the choice away from
  // 'payment'. Both tooltips sit under one provider and share its delay of 150 ms.
  return (
    <Specimens>
      {sizes.map(size => (
        <Specimen key={size} name={`Button, ${size}`}>
          {variants.map(variant => (
            <Button key={variant} variant={variant} size={size}>
              {variant}
            </Button>
          ))}
        </Specimen>
      ))}
      <Specimen name="Button, with icon, icon only, disabled">
        <Button>
          <Plus aria-hidden />
          Add account
        </Button>
        <Button variant="outline">
          <Download aria-hidden />
          Export
        </Button>
        <Button variant="outline" size="icon" aria-label="Export">
          <Download aria-hidden />
        </Button>
        <Button variant="ghost" size="icon" aria-label="Export">
          <Download aria-hidden />
        </Button>
        <Button disabled>Save</Button>
        <Button variant="outline" disabled>
          Cancel
        </Button>
        <Button variant="destructive" disabled>
          Delete
        </Button>
      </Specimen>
      <Specimen name="Badge">
        {badges.map(variant => (
          <Badge key={variant} variant={variant}>
            {variant}
          </Badge>
        ))}
      </Specimen>
      <Specimen name="RowActionsMenu: several, one with an icon, one without, none">
        <RowActionsMenu
          actions={[
            { label: 'Edit', icon: <Pencil aria-hidden />, onSelect: nothing },
            { label: 'Export', icon: <Download aria-hidden />, onSelect: nothing, disabled: true },
            { label: 'Delete', icon: <Trash2 aria-hidden />, onSelect: nothing, destructive: true },
          ]}
        />
        <RowActionsMenu
          actions={[{ label: 'Delete', icon: <Trash2 aria-hidden />, onSelect: nothing, destructive: true }]}
        />
        <RowActionsMenu actions={[{ label: 'Edit', onSelect: nothing }]} />
        <RowActionsMenu actions={[{ label: 'Edit', onSelect: nothing, hidden: true }]} />
      </Specimen>
      <Specimen name="DropdownMenu">
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button variant="outline">
              Actions
              <Ellipsis aria-hidden />
            </Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start">
            <DropdownMenuLabel>Account</DropdownMenuLabel>
            <DropdownMenuItem>
              <Pencil aria-hidden />
              Edit
            </DropdownMenuItem>
            <DropdownMenuItem disabled>
              <Download aria-hidden />
              Export
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuRadioGroup value="payment">
              <DropdownMenuRadioItem value="payment">Payment</DropdownMenuRadioItem>
              <DropdownMenuRadioItem value="invoice">Invoice</DropdownMenuRadioItem>
            </DropdownMenuRadioGroup>
            <DropdownMenuSub>
              <DropdownMenuSubTrigger inset>Group by</DropdownMenuSubTrigger>
              <DropdownMenuSubContent>
                <DropdownMenuItem>Service</DropdownMenuItem>
                <DropdownMenuItem>Region</DropdownMenuItem>
              </DropdownMenuSubContent>
            </DropdownMenuSub>
          </DropdownMenuContent>
        </DropdownMenu>
      </Specimen>
      <Specimen name="Tooltip">
        <TooltipProvider delayDuration={150}>
          <Tooltip>
            <TooltipTrigger asChild>
              <Button variant="ghost">Short</Button>
            </TooltipTrigger>
            <TooltipContent>Payment after discounts</TooltipContent>
          </Tooltip>
          <Tooltip>
            <TooltipTrigger asChild>
              <Button variant="ghost">Long</Button>
            </TooltipTrigger>
            <TooltipContent>{LONG_NAME}</TooltipContent>
          </Tooltip>
        </TooltipProvider>
      </Specimen>
    </Specimens>
  );
}
